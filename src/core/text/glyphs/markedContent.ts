import { isDict, isName, isNumber, isString, type Operand } from '../../content/operands';
import { bytesAt, dictAt, numberAt } from '../../pdf/objects';
import type { PDFDict } from '../../pdf/pdflib';
import { decodeTextString } from '../../pdf/textString';

/** What the open sequences of marked content say of the text inside them. */
export interface Marks {
  /** Of the innermost that has one. */
  mcid?: number;
  /** Of the outermost that has one. */
  actual?: ActualText;
  outer?: Marks;
}

/** What the file says to stand in the place of some glyphs. */
export interface ActualText {
  /** As the file has it. */
  written: Uint8Array;
  /** Empty once the first of the glyphs has taken it. */
  text: string;
  /** How many there are. */
  glyphs: number;
}

/** After a BMC, or a BDC with these properties. */
export function openMark(outer: Marks, properties: Operand | undefined, resources: PDFDict | undefined): Marks {
  const { mcid, actualText } = readProperties(properties, resources);
  return { mcid: mcid ?? outer.mcid, actual: outer.actual ?? (actualText && actualTextOf(actualText)), outer };
}

const actualTextOf = (written: Uint8Array): ActualText => ({
  written,
  text: decodeTextString(written),
  glyphs: 0,
});

function readProperties(properties: Operand | undefined, resources: PDFDict | undefined) {
  if (isDict(properties)) {
    const [mcid, text] = [properties.v.get('MCID'), properties.v.get('ActualText')];
    return { mcid: isNumber(mcid) ? mcid : undefined, actualText: isString(text) ? text.v : undefined };
  }
  const dict = isName(properties) ? dictAt(dictAt(resources, 'Properties'), properties.v) : undefined;
  return { mcid: numberAt(dict, 'MCID'), actualText: bytesAt(dict, 'ActualText') };
}
