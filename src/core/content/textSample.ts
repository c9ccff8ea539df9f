import { asDict, asRef, dictAt, entryAt, inheritedAt, objectId } from '../pdf/objects';
import type { PDFPage } from '../pdf/pdflib';
import { isName, isString, type Operand } from './operands';
import { SHOWING } from './operators';
import { pageContentBytes } from './pageContent';
import { parseContent } from './parseContent';

/** Of the content. */
const SAMPLE = 1 << 13;
const SPACE = 32;

/** How many letters the content of a page shows in its beginning, at least, and by which fonts. */
export function textSample(page: PDFPage) {
  const names = dictAt(asDict(inheritedAt(page.node, 'Resources')), 'Font');
  const fonts = new Set<string>();
  let bytes = 0;
  for (const { op, args } of parseContent(pageContentBytes(page, undefined, () => {}).subarray(0, SAMPLE))) {
    const [first] = args;
    if (op === 'Tf' && isName(first)) {
      const ref = asRef(entryAt(names, first.v));
      fonts.add(ref ? objectId(ref) : '');
    } else if (SHOWING.has(op)) bytes += args.reduce<number>((count, arg) => count + lettersIn(arg), 0);
  }
  // Two bytes may be one letter.
  return { length: bytes / 2, fonts: [...fonts] };
}

function lettersIn(operand: Operand): number {
  if (Array.isArray(operand)) return operand.reduce<number>((count, item) => count + lettersIn(item), 0);
  return isString(operand) ? operand.v.filter(byte => byte !== SPACE).length : 0;
}
