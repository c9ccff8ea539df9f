import glyphList from './glyphlist.txt?raw';

/** By name: those that hold where the list says something else, and all that were asked for and are in the list. */
const texts = new Map([
  // Ligatures are spelled out, so that a search finds their letters.
  ...['fi', 'fl', 'ff', 'ffi', 'ffl'].map(ligature => [ligature, ligature] as const),
  ['dotlessj', 'ȷ'],
  ['Omega', '\u03a9'],
  ['apple', '\uf8ff'],
]);
/** Hexadecimal code points by name. Of these thousands a font has a few, so they are decoded when they are asked for. */
let adobeCodes: ReadonlyMap<string, string> | undefined;

function readAdobeCodes() {
  const codes = new Map<string, string>();
  for (let start = 0, end = 0; end >= 0; start = end + 1) {
    end = glyphList.indexOf('\n', start);
    const middle = glyphList.indexOf(';', start);
    if (middle > 0 && middle < end) codes.set(glyphList.slice(start, middle), glyphList.slice(middle + 1, end));
  }
  return codes;
}

function adobeText(name: string): string | undefined {
  adobeCodes ??= readAdobeCodes();
  const units = adobeCodes.get(name)?.split(' ');
  const first = Number.parseInt(units?.[0] ?? '', 16);
  if (!units || Number.isNaN(first)) return undefined;
  // The list gives small capitals and old-style figures private characters: their plain ones plus 0xF700.
  if (first > 0xf720 && first <= 0xf7ff) return String.fromCharCode(first - 0xf700);
  if (first >= 0xe000 && first <= 0xf8ff) return undefined;
  return String.fromCharCode(...units.map(unit => Number.parseInt(unit, 16)));
}

/** The text that a glyph name stands for; empty when it says nothing, as "g123". */
export function glyphText(name: string): string {
  // "a.sc" is a variant of "a", and "f_f_i" a ligature of three.
  return knownGlyphText(name) || (name.split('.', 1)[0] ?? '').split('_').map(knownGlyphText).join('');
}
export const glyphUnicode = glyphText;

/** The single characters of ligatures, by the letters that their names give. */
export const LIGATURES: ReadonlyMap<string, string> = new Map(
  Array.from('ﬀﬁﬂﬃﬄ', ligature => [ligature.normalize('NFKC'), ligature]),
);

/** Of a name that every reader knows: variants and ligatures of others aren't among them. */
export function knownGlyphText(name: string): string {
  const known = texts.get(name) ?? adobeText(name);
  if (known !== undefined) {
    texts.set(name, known);
    return known;
  }
  if (/^uni(?:[\dA-Fa-f]{4})+$/.test(name)) {
    return name.slice(3).replace(/.{4}/g, unit => String.fromCharCode(Number.parseInt(unit, 16)));
  }
  if (/^u[\dA-Fa-f]{4,6}$/.test(name)) {
    const codePoint = Number.parseInt(name.slice(1), 16);
    return codePoint <= 0x10ffff ? String.fromCodePoint(codePoint) : '';
  }
  return name.length === 1 ? name : '';
}
