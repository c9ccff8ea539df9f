import { parseDefaultAppearance } from '../../comments/file/defaultAppearance';
import { borderWidthOf } from '../../comments/file/entryValues';
import { numberAt, numbersAt } from '../../pdf/objects';
import type { PDFDict } from '../../pdf/pdflib';
import { standardFont } from '../../pdfFonts/standardFonts';
import { answerStyle, fontsNamed, writtenStyle } from '../answers/answerStyle';
import { fontHeights } from '../answers/fontHeights';
import type { FieldStyle } from '../formWidget';

/** Of the widgets of a form. Most write alike, and share what is read of their font. */
export function fieldStyles(form: PDFDict | undefined) {
  const known = new Map<string, FieldStyle>();
  return (widget: PDFDict) => {
    const written = writtenStyle(widget, form);
    const border = Math.max(borderWidthOf(widget) ?? 1, 1);
    const key = `${border} ${written}`;
    const before = known.get(key);
    if (before) return before;
    const { fontName, similar } = answerStyle(written);
    const font = fontsNamed(fontName, widget, form)[0]?.dict;
    const widths = letterWidths(font);
    const heights = fontHeights(font, standardFont(similar));
    const style = { ...parseDefaultAppearance(written), border, heights, ...(widths && { widths }) };
    known.set(key, style);
    return style;
  };
}

const [FIRST, LAST] = [32, 126];

/** The widths of the ASCII letters, which simple fonts for forms have at its codes. */
function letterWidths(font: PDFDict | undefined): number[] | undefined {
  const widths = numbersAt(font, 'Widths');
  const first = numberAt(font, 'FirstChar');
  if (!widths || first === undefined) return undefined;
  return Array.from({ length: LAST - FIRST + 1 }, (_, index) => (widths[FIRST + index - first] ?? 0) / 1000);
}
