import {
  asDict,
  asList,
  asNumber,
  asStream,
  dictAt,
  entriesOf,
  inheritedAt,
  listAt,
  nameAt,
  numberAt,
} from '../pdf/objects';
import type { PDFDict, PDFPage } from '../pdf/pdflib';
import { readFont } from './readFont';
import { isUntold } from './untold';

const known = new WeakMap<PDFDict, boolean>();

/** How many bytes of codes are decoded at a time. */
const STEP = 256;

/** Whether the fonts of a page tell the letters of all glyphs that they list. It is told without reading what the page shows. */
export function fontsTellLetters(page: PDFPage): boolean {
  const waiting = new Set([asDict(inheritedAt(page.node, 'Resources'))]);
  for (const resources of waiting) {
    const of = (key: string) => entriesOf(dictAt(resources, key)).map(([, entry]) => resources?.context.lookup(entry));
    if (!of('Font').every(font => tellsLetters(asDict(font)))) return false;
    for (const object of of('XObject')) waiting.add(dictAt(asStream(object)?.dict, 'Resources'));
  }
  return true;
}

function tellsLetters(font: PDFDict | undefined) {
  if (!font) return true;
  const tells = known.get(font) ?? readsAll(font);
  known.set(font, tells);
  return tells;
}

function readsAll(font: PDFDict) {
  const codes = nameAt(font, 'Subtype') === 'Type0' ? listedGlyphs(font) : listedCodes(font);
  // A list without any leaves them all to the usual width.
  if (!codes?.length) return false;
  try {
    const { decode } = readFont(font);
    // The first glyph stands for those that a font lacks.
    const tells = (bytes: Uint8Array) =>
      decode(bytes).every(({ code, width, unicode }) => !code || !width || !isUntold(unicode));
    // Fonts of Chinese or Japanese list thousands, and a single one can settle it.
    for (let at = 0; at < codes.length; at += STEP)
      if (!tells(Uint8Array.from(codes.slice(at, at + STEP)))) return false;
    return true;
  } catch {
    return false;
  }
}

/** Those of ASCII for a font that lists none. */
function listedCodes(font: PDFDict) {
  const widths = listAt(font, 'Widths');
  const first = widths ? (numberAt(font, 'FirstChar') ?? 0) : 33;
  return Array.from({ length: widths?.length ?? 94 }, (_, at) => first + at);
}

/** In two bytes each. Nothing for a font whose codes aren't the numbers of its glyphs. */
function listedGlyphs(font: PDFDict) {
  const widths = listAt(asDict(listAt(font, 'DescendantFonts')?.[0]), 'W');
  if (!widths || !nameAt(font, 'Encoding')?.startsWith('Identity')) return undefined;
  const codes: number[] = [];
  for (let at = 0; at < widths.length; ) {
    const [first = 0, last = first] = widths.slice(at, at + 2).map(asNumber);
    const { length } = asList(widths[at + 1]) ?? { length: last - first + 1 };
    for (let code = first; code < Math.min(first + length, 0x10000); code++) codes.push(code >> 8, code & 0xff);
    at += asList(widths[at + 1]) ? 2 : 3;
  }
  return codes;
}
