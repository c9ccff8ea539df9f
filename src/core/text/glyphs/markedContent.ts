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
  const said = markProperties(properties, resources);
  const actualText = said.bytes('ActualText');
  return {
    mcid: said.number('MCID') ?? outer.mcid,
    actual: outer.actual ?? (actualText && actualTextOf(actualText)),
    outer,
  };
}

const actualTextOf = (written: Uint8Array): ActualText => ({
  written,
  text: decodeTextString(written),
  glyphs: 0,
});

/** What the properties of a mark say, which stand in the content or are named there. */
export function markProperties(properties: Operand | undefined, resources: PDFDict | undefined) {
  if (isDict(properties)) {
    const { v: entries } = properties;
    return {
      number(key: string) {
        const value = entries.get(key);
        return isNumber(value) ? value : undefined;
      },
      bytes(key: string) {
        const value = entries.get(key);
        return isString(value) ? value.v : undefined;
      },
    };
  }
  const dict = isName(properties) ? dictAt(dictAt(resources, 'Properties'), properties.v) : undefined;
  return { number: (key: string) => numberAt(dict, key), bytes: (key: string) => bytesAt(dict, key) };
}
