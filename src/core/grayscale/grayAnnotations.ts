import { annotations } from '../pdf/annotations';
import { ancestry, asBytes, dictAt, numbersAt, objectAt, setEntry, textAt } from '../pdf/objects';
import type { PDFDict, PDFDocument } from '../pdf/pdflib';
import { toHex } from '../pdf/strings';
import { byteString, textString } from '../pdf/textString';
import { grayContent } from './grayContent';
import { grayOf, rgbToGray } from './light';
import { isColors, kindByCount } from './spaces';

/** What readers draw comments and fields anew with. */
export function grayAnnotations(doc: PDFDocument) {
  const form = dictAt(doc.catalog, 'AcroForm');
  if (form) grayDefault(form);
  for (const { dict } of doc.getPages().flatMap(annotations)) {
    for (const key of ['C', 'IC']) grayArray(dict, key);
    for (const key of ['BC', 'BG']) grayArray(dictAt(dict, 'MK'), key);
    for (const holder of ancestry(dict)) grayDefault(holder);
    for (const key of ['DS', 'RC']) grayStyle(dict, key);
  }
}

function grayArray(dict: PDFDict | undefined, key: string) {
  const values = numbersAt(dict, key);
  const colors = kindByCount(values?.length);
  if (dict && values && isColors(colors))
    setEntry(dict, key, [
      grayOf(
        colors,
        values.map(value => value ?? 0),
      ),
    ]);
}

/** Makes the text operators of a field grey. */
function grayDefault(dict: PDFDict) {
  const written = asBytes(objectAt(dict, 'DA'));
  const gray = written && grayContent(written, undefined);
  if (gray) setEntry(dict, 'DA', byteString(gray));
}

/** Of rich text. */
function grayStyle(dict: PDFDict, key: string) {
  const text = textAt(dict, key);
  const gray = text?.replace(/(color:\s*#)([0-9a-f]{6})/gi, (_, before, color) => {
    const [red = 0, green = 0, blue = 0] = [0, 2, 4].map(at => Number.parseInt(color.slice(at, at + 2), 16) / 255);
    const light = Math.round(255 * rgbToGray(red, green, blue));
    return before + toHex([light, light, light]);
  });
  if (gray !== undefined && gray !== text) setEntry(dict, key, textString(gray));
}
