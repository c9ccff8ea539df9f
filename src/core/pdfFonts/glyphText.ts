import { StandardFonts } from '../pdf/pdflib';
import glyphList from './glyphlist.txt?raw';
import { standardGlyphs } from './standardFonts';

/** Ligatures are spelled out, so that a search finds their letters. */
const FURTHER_NAMES = {
  ...Object.fromEntries(['fi', 'fl', 'ff', 'ffi', 'ffl'].map(ligature => [ligature, ligature])),
  dotlessj: 'ȷ',
  Omega: '\u03a9',
  apple: '\uf8ff',
};

let table: Map<string, string> | undefined;

/** Text by glyph name. Where the sources differ, the later one holds: "mu" is the micro sign of WinAnsiEncoding. */
function glyphTable() {
  table ??= new Map([
    ...adobeGlyphs(),
    ...Object.entries(FURTHER_NAMES),
    ...standardGlyphs(StandardFonts.Helvetica)
      .map(({ name, character }) => [name, character] as const)
      .reverse(),
  ]);
  return table;
}

function* adobeGlyphs(): Iterable<[string, string]> {
  for (const [, name = '', digits = ''] of glyphList.matchAll(/^(\w+);([\dA-F ]+)/gm)) {
    const units = digits.split(' ').map(unit => Number.parseInt(unit, 16));
    const [first = 0] = units;
    // The list gives small capitals and old-style figures private characters: their plain ones plus 0xF700.
    if (first > 0xf720 && first <= 0xf7ff) yield [name, String.fromCharCode(first - 0xf700)];
    else if (first < 0xe000 || first > 0xf8ff) yield [name, String.fromCharCode(...units)];
  }
}

/** The text that a glyph name stands for; empty when it says nothing, as "g123". */
export function glyphText(name: string): string {
  // "a.sc" is a variant of "a", and "f_f_i" a ligature of three.
  return textOfPart(name) || (name.split('.', 1)[0] ?? '').split('_').map(textOfPart).join('');
}
export const glyphUnicode = glyphText;

function textOfPart(name: string): string {
  const known = glyphTable().get(name);
  if (known !== undefined) return known;
  if (/^uni(?:[\dA-Fa-f]{4})+$/.test(name)) {
    return name.slice(3).replace(/.{4}/g, unit => String.fromCharCode(Number.parseInt(unit, 16)));
  }
  if (/^u[\dA-Fa-f]{4,6}$/.test(name)) {
    const codePoint = Number.parseInt(name.slice(1), 16);
    return codePoint <= 0x10ffff ? String.fromCodePoint(codePoint) : '';
  }
  return name.length === 1 ? name : '';
}
