import { findBroken } from '../findBroken';
import type { Inspection } from '../inspection/inspection';
import { annotationsOf, lacksLook } from '../rules/annotationRules';
import type { PdfALevel } from '../standard';
import type { PdfAExportReport } from './archiveCopy';

/** What a finished copy still lacks. Whatever the report has a member for is not said twice. */
export function reportOf(seen: Inspection, level: PdfALevel) {
  const found = findBroken(seen, `A-${level}`);
  return {
    level,
    nonEmbeddedFonts: [],
    cmykImages: 0,
    cmykContent: false,
    annotationsWithoutAppearance: seen.once(annotationsOf).filter(lacksLook).length,
    unicodeMissing: [],
    remaining: [...new Set(found.map(({ text }) => text))],
  } satisfies Partial<PdfAExportReport>;
}
