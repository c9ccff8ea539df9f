import { type PdfALevel, pdfaPartOf } from '../../metadata/standard';
import { findBroken } from '../findBroken';
import { fontsWithoutUnicode, nonEmbeddedFonts } from '../fonts/missingFonts';
import type { Inspection } from '../inspection/inspection';
import { annotationsOf, lacksLook } from '../rules/annotationRules';

/** What a finished copy still lacks. `jpxImages` are told already. */
export function reportOf(seen: Inspection, level: PdfALevel, jpxImages = 0) {
  const told = {
    nonEmbeddedFonts: nonEmbeddedFonts(seen),
    unicodeMissing: ['A', 'U'].includes(pdfaPartOf(level).conformance) ? fontsWithoutUnicode(seen) : [],
    annotationsWithoutAppearance: seen.once(annotationsOf).filter(lacksLook).length,
  };
  const counts = {
    nonEmbeddedFonts: told.nonEmbeddedFonts.length,
    unicodeMissing: told.unicodeMissing.length,
    annotationsWithoutAppearance: told.annotationsWithoutAppearance,
    jpxImages,
  };
  const left = findBroken(seen, `A-${level}`).filter(({ toldBy }) => !toldBy || counts[toldBy] === 0);
  return { ...told, remaining: [...new Set(left.map(({ text }) => text))] };
}
