// What the dictionaries of an embedded font say of its letters.
import {
  asDict,
  asList,
  asNumber,
  dictAt,
  type Literal,
  listAt,
  nameAt,
  numberAt,
  objectAt,
  setEntry,
  streamAt,
} from '../../pdf/objects';
import type { PDFDict, PDFObject } from '../../pdf/pdflib';
import { streamBytes } from '../../pdf/streams/streamBytes';
import { bytesToNumber } from '../../pdf/strings';
import { baseEncoding, simpleFontGlyphNames } from '../../pdfFonts/encodings';
import type { FontInfo } from '../../pdfFonts/fontInfo';
import { glyphText } from '../../pdfFonts/glyphText';
import { parseCMap } from '../../pdfFonts/parseCMap';
import { fontDictOf } from '../../pdfFonts/readFont';
import { toUnicode } from '../../pdfFonts/toUnicode';
import { characterMaps } from './trueTypeGlyphs';

export interface EmbeddedFont {
  font: FontInfo;
  dict: PDFDict;
  cidFont?: PDFDict | undefined;
  /** Has the program; of a Type 3 font, this is its dictionary. */
  holder: PDFDict;
  key: (typeof PROGRAMS)[number];
  /** Several fonts may share one. */
  program: PDFObject;
}

/** Type 1, TrueType, Compact Font Format and Type 3. */
const PROGRAMS = ['FontFile', 'FontFile2', 'FontFile3', 'CharProcs'] as const;

export function embeddedFont(font: FontInfo): EmbeddedFont | undefined {
  const dict = fontDictOf(font);
  const [cidFont] = listAt(dict, 'DescendantFonts')?.map(asDict) ?? [];
  const holder = font.type3 ? dict : dictAt(cidFont ?? dict, 'FontDescriptor');
  const key = PROGRAMS.find(key => objectAt(holder, key));
  const program = key && objectAt(holder, key);
  return dict && holder && program && { font, dict, cidFont, holder, key, program: font.type3 ? dict : program };
}

/** Whether the codes of a composite font are the numbers of its glyphs. */
export const hasPlainCodes = ({ cidFont, dict }: EmbeddedFont) =>
  !cidFont || /^Identity-[HV]$/.test(nameAt(dict, 'Encoding') ?? '');

/** Whether it holds only letters that were needed, in their order. Fonts of TeX have each in its place. */
export function tellsLetters({ font, key, cidFont, dict }: EmbeddedFont, codes: Iterable<number>): boolean {
  if (font.type3) return true;
  if (!font.subset || key === 'FontFile2' || cidFont) return font.subset;
  const names = simpleFontGlyphNames(dict);
  return Array.from(codes, code => [names[code] ?? '', String.fromCharCode(code)]).some(
    ([name = '', place]) => /^[A-Za-z]$/.test(name) && name !== place,
  );
}

const SYMBOL_CODES = 0xf000;

/** All glyphs that readers may take for these codes. */
export function* glyphsOfCodes({ dict, cidFont }: EmbeddedFont, bytes: Uint8Array, codes: Iterable<number>) {
  if (cidFont) {
    const map = streamAt(cidFont, 'CIDToGIDMap');
    const glyphs = map && streamBytes(map);
    for (const code of codes) yield glyphs ? bytesToNumber(glyphs, 2 * code, 2 * code + 2) : code;
    return;
  }
  const names = simpleFontGlyphNames(dict);
  const macNames = baseEncoding('MacRomanEncoding');
  const maps = characterMaps(bytes);
  if (maps.length === 0) throw new Error('a font that doesn’t tell where its letters are');
  for (const code of codes) {
    const name = names[code] ?? '';
    const places = [code, SYMBOL_CODES + code, glyphText(name).codePointAt(0) ?? -1, macNames.indexOf(name)];
    for (const { glyphs } of maps) for (const place of places) yield glyphs.get(place) ?? 0;
  }
}

/** The font's dictionaries say nothing of these codes any more; `used` are those that the document shows. */
export function forgetCodes(font: EmbeddedFont, codes: ReadonlySet<number>, used: Iterable<number>) {
  const { dict, cidFont, holder } = font;
  const { context } = dict;
  const map = streamAt(dict, 'ToUnicode');
  if (map) {
    const texts = parseCMap(streamBytes(map)).toUnicode;
    // Some maps list all codes that there can be.
    const left: string[] = [];
    for (const code of used) left[code] = texts.get(code) ?? '';
    const cmap = toUnicode(
      Array.from(left, text => text ?? ''),
      cidFont ? 2 : 1,
    );
    setEntry(dict, 'ToUnicode', context.register(context.flateStream(cmap)));
  }
  const held = streamAt(holder, 'CIDSet');
  if (held) {
    const bits = streamBytes(held).slice();
    for (const code of codes) bits[code >> 3] = (bits[code >> 3] ?? 0) & ~(128 >> (code & 7));
    setEntry(holder, 'CIDSet', context.register(context.flateStream(bits)));
  }
  if (cidFont) return setEntry(cidFont, 'W', widthsWithout(listAt(cidFont, 'W') ?? [], codes));

  const first = numberAt(dict, 'FirstChar') ?? 0;
  const widths = listAt(dict, 'Widths')?.map((width, rank) => (codes.has(first + rank) ? 0 : width));
  setEntry(dict, 'Widths', widths);
  // Fonts may share it.
  const encoding = dictAt(dict, 'Encoding')?.clone();
  const names = listAt(encoding, 'Differences');
  if (!encoding || !names) return;
  setEntry(encoding, 'Differences', namesWithout(names, codes));
  setEntry(dict, 'Encoding', encoding);
}

type Items = readonly (PDFObject | undefined)[];

function namesWithout(items: Items, codes: ReadonlySet<number>): Literal[] {
  let code = 0;
  return items.flatMap(item => {
    const next = asNumber(item);
    if (next === undefined) return [code, codes.has(code++) ? '.notdef' : item];
    code = next;
    return [];
  });
}

/** Widths stand in lists from a first code on, or are one for all codes from a first to a last. */
function widthsWithout(items: Items, codes: ReadonlySet<number>): Literal[] {
  const left: Literal[] = [];
  for (let at = 0; at + 1 < items.length; ) {
    const first = asNumber(items[at]) ?? 0;
    const list = asList(items[at + 1]);
    const last = asNumber(items[at + 1]) ?? first;
    if (list)
      left.push(
        first,
        list.map((width, rank) => (codes.has(first + rank) ? 0 : width)),
      );
    else if (first !== last || !codes.has(first)) left.push(first, last, items[at + 2]);
    at += list ? 2 : 3;
  }
  return left;
}
