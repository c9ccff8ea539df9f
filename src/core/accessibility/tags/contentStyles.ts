import { heaviest } from '../../../shared/heaviest';
import type { PDFDocument } from '../../pdf/pdflib';
import { isBold } from '../../text/fragmentStyle';
import type { FragmentStyle } from '../../text/pageText';
import { salvagePageText } from '../../text/readPageText';
import { type ContentStyle, lookOf, styleKey } from './similarTags';

/** Of each piece of tagged content that shows text in the pages’ own streams, the style of most of its letters. */
export function contentStyles(doc: PDFDocument): Map<string, ContentStyle> {
  const styles = new Map<string, ContentStyle>();
  /** Equal ones are one record. */
  const known = new Map<string, ContentStyle>();
  for (const [page, each] of doc.getPages().entries()) {
    const letters = new Map<number, Map<ContentStyle, number>>();
    for (const { mcid, style, glyphs } of salvagePageText(each).runs) {
      if (mcid === undefined) continue;
      const found = styleOf(style);
      const key = lookOf(found);
      const shared = known.get(key) ?? found;
      known.set(key, shared);
      const counts = letters.get(mcid) ?? new Map<ContentStyle, number>();
      letters.set(mcid, counts.set(shared, (counts.get(shared) ?? 0) + glyphs.length));
    }
    for (const [mcid, counts] of letters) styles.set(styleKey({ page, mcid }), heaviest(counts) as ContentStyle);
  }
  return styles;
}

const styleOf = (style: FragmentStyle): ContentStyle => ({
  font: style.font.baseFont,
  size: Math.round(style.fs * 2) / 2,
  bold: isBold(style),
  italic: style.font.italic,
});
