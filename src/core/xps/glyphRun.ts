/** What the layout asks of a font. Lengths are in ems. */
export interface GlyphSizes {
  glyphOf(codePoint: number): number;
  /** How far the next glyph is from it, if the document doesn't say. */
  advanceOf(glyph: number): number;
}

export interface PlacedGlyph {
  glyph: number;
  /** The characters that it stands for. */
  text: string;
  /** In ems, from the beginning of the run and from its baseline upwards. */
  x: number;
  y: number;
}

interface Run {
  text: string;
  /** A glyph for each entry: "(2:1)123,55.5,0,10;;124". All may be missing. */
  indices: string;
  rightToLeft?: boolean;
}

const CLUSTER = /^\s*\(\s*(\d+)\s*(?::\s*(\d+)\s*)?\)/;

/** The glyphs of a run in their order on the page, from left to right. */
export function layGlyphs({ text, indices, rightToLeft }: Run, font: GlyphSizes): PlacedGlyph[] {
  const placed: PlacedGlyph[] = [];
  let pen = 0;
  function add(entry: string, characters: string) {
    const [index, advance, u, v] = entry.split(',').map(field => (field.trim() ? Number(field) || 0 : undefined));
    if (index === undefined && !characters) return;
    const glyph = index ?? font.glyphOf(characters.codePointAt(0) as number);
    const natural = font.advanceOf(glyph);
    const aside = (u ?? 0) / 100;
    placed.push({
      glyph,
      text: characters,
      x: rightToLeft ? pen - natural - aside : pen + aside,
      y: (v ?? 0) / 100,
    });
    const step = advance === undefined ? natural : advance / 100;
    pen += rightToLeft ? -step : step;
  }

  const entries = indices ? indices.split(';') : [];
  let at = 0;
  const take = (count: number) => {
    const isSplit = /^[\ud800-\udbff]$/.test(text.charAt(at + count - 1));
    const taken = text.slice(at, at + count + Number(isSplit));
    at += taken.length;
    return taken;
  };
  for (let next = 0; next < entries.length; ) {
    const entry = entries[next] as string;
    const [prefix = '', characters = 1, glyphs = 1] = entry.startsWith('(') ? (CLUSTER.exec(entry) ?? []) : [];
    const cluster = entries.slice(next, next + Math.max(1, Number(glyphs)));
    const shares = shareText(take(Number(characters)), cluster.length);
    for (const [index, share] of shares.entries()) {
      add((cluster[index] as string).slice(index === 0 ? prefix.length : 0), share);
    }
    next += cluster.length;
  }
  while (at < text.length) add('', take(1));
  return rightToLeft ? placed.reverse() : placed;
}

/** To each glyph a character as long as there are some, and to the first those that are left. */
function shareText(text: string, count: number): string[] {
  if (count === 1) return [text];
  const characters = [...text];
  const first = characters.splice(0, Math.max(1, characters.length - count + 1)).join('');
  return Array.from({ length: count }, (_, index) => (index === 0 ? first : (characters[index - 1] ?? '')));
}
