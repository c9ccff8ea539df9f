import { NumberScanner } from './numberScanner';

/** What the layout asks of a font. All lengths are in thousandths of an em. */
export interface GlyphSizes {
  glyphOf(codePoint: number): number;
  /** How far the next glyph is from it, if the document doesn't say. */
  advanceOf(glyph: number): number;
}

export interface PlacedGlyph {
  glyph: number;
  /** The characters that it stands for. */
  text: string;
  /** From the beginning of the run. A long document has millions of glyphs: as whole numbers they take less memory. */
  x: number;
  /** From the baseline upwards. */
  y: number;
}

interface Run {
  text: string;
  /** An entry for each glyph: "(2:1)123,55.5,0,10;;124". All in it may be missing. */
  indices: string;
  rightToLeft?: boolean;
}

const [COMMA, SEMICOLON] = [0x2c, 0x3b];
const CLUSTER = /\(\s*(\d+)\s*(?::\s*(\d+)\s*)?\)/y;

/** The glyphs of a run in their order on the page, from left to right. */
export function layGlyphs({ text, indices, rightToLeft = false }: Run, font: GlyphSizes): PlacedGlyph[] {
  const placed: PlacedGlyph[] = [];
  const entries = new NumberScanner(indices);
  let [pen, next] = [0, 0];

  /** The number up to the next comma, or to the end of the entry. */
  function field() {
    if (indices.charCodeAt(entries.at) === SEMICOLON) return undefined;
    const value = entries.next();
    if (indices.charCodeAt(entries.at) === COMMA) entries.at++;
    return value;
  }
  /** Also takes the text after the last entry, as if that had empty ones. */
  function place(characters: string) {
    const [index, written] = [field(), field()];
    const [u = 0, v = 0] = [field(), field()];
    while (!entries.isDone && indices.charCodeAt(entries.at) !== SEMICOLON) entries.at++;
    entries.at++;
    if (index === undefined && !characters) return;
    const glyph = index ?? font.glyphOf(characters.codePointAt(0) as number);
    const advance = font.advanceOf(glyph);
    const step = written === undefined ? advance : written * 10;
    const x = rightToLeft ? pen - advance - u * 10 : pen + u * 10;
    placed.push({ glyph, text: characters, x: Math.round(x), y: Math.round(v * 10) });
    pen += rightToLeft ? -step : step;
  }
  function take(count: number) {
    const end = next + count;
    const isSplit = (text.charCodeAt(end - 1) & 0xfc00) === 0xd800;
    const characters = text.slice(next, isSplit ? end + 1 : end);
    next += characters.length;
    return characters;
  }

  while (!entries.isDone || next < text.length) {
    CLUSTER.lastIndex = entries.at;
    const cluster = indices[entries.at] === '(' ? CLUSTER.exec(indices) : null;
    if (!cluster) {
      place(take(1));
      continue;
    }
    entries.at = CLUSTER.lastIndex;
    const shares = take(Number(cluster[1]));
    // Not more glyphs than there are entries.
    const count = Math.min(Number(cluster[2] ?? 1), indices.length);
    for (const share of shareText(shares, count)) place(share);
  }
  return rightToLeft ? placed.reverse() : placed;
}

/** To each glyph a character as long as there are some, and to the first those that are left. */
function shareText(text: string, count: number): string[] {
  if (count < 2) return [text];
  const characters = [...text];
  const first = characters.splice(0, Math.max(1, characters.length - count + 1)).join('');
  return Array.from({ length: count }, (_, index) => (index === 0 ? first : (characters[index - 1] ?? '')));
}
