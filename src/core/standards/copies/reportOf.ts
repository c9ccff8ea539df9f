import { asName, oneOrManyAt } from '../../pdf/objects';
import type { PDFDict } from '../../pdf/pdflib';
import { findBroken } from '../findBroken';
import { fontsWithoutUnicode, nonEmbeddedFonts } from '../fonts/missingFonts';
import { dictsOf } from '../inspection/dicts';
import type { Inspection } from '../inspection/inspection';
import { annotationsOf, lacksLook } from '../rules/annotationRules';
import type { ToldBy } from '../rules/rule';
import { type PdfALevel, pdfaPartOf } from '../standard';

const isJpx = (dict: PDFDict) => oneOrManyAt(dict, 'Filter').some(filter => asName(filter) === 'JPXDecode');

/** What a finished copy still lacks. */
export function reportOf(seen: Inspection, level: PdfALevel) {
  const told = {
    nonEmbeddedFonts: nonEmbeddedFonts(seen),
    unicodeMissing: ['A', 'U'].includes(pdfaPartOf(level).conformance) ? fontsWithoutUnicode(seen) : [],
    annotationsWithoutAppearance: seen.once(annotationsOf).filter(lacksLook).length,
    ...(pdfaPartOf(level).part === 1 && { jpxImages: seen.once(dictsOf).filter(isJpx).length }),
  };
  const isTold = (member: ToldBy) => (Array.isArray(told[member]) ? told[member].length > 0 : !!told[member]);
  const remaining = findBroken(seen, `A-${level}`).flatMap(({ text, toldBy }) =>
    toldBy && isTold(toldBy) ? [] : text,
  );
  return { ...told, remaining: [...new Set(remaining)] };
}
