import { escapeXml } from '../../../shared/xml';
import { parseFace } from '../../systemFonts/parseFace';
import type { XpsText } from './xpsTexts';

/** How wide the glyph of a character is, in its text size. */
export type Advance = (codePoint: number) => number;

/** In XPS units: smaller text is none. */
const LEAST_SIZE = 0.5;
const INVISIBLE = '#00FFFFFF';

export function fontAdvance(bytes: Uint8Array): Advance {
  const font = parseFace(bytes);
  const known = new Map<number, number>();
  return codePoint => {
    const advance = known.get(codePoint) ?? font.glyphForCodePoint(codePoint).advanceWidth / font.unitsPerEm;
    known.set(codePoint, advance);
    return advance;
  };
}

export function round(value: number, digits = 2) {
  const factor = 10 ** digits;
  // Never "-0".
  return Math.round(value * factor) / factor || 0;
}

/** An invisible text that is as long as the one it stands for; empty for what can't be placed. */
export function glyphsMarkup({ text, matrix, width }: XpsText, fontUri: string, advance: Advance): string {
  const characters = Array.from(text).filter(character => character >= ' ' && character.length === 1);
  const [a, b, c, d, e, f] = matrix;
  const size = Math.hypot(c, d);
  if (!characters.join('').trim() || !(size >= LEAST_SIZE && width >= 0)) return '';

  const direction = [a / size, b / size, -c / size, -d / size];
  const isUpright = [1, 0, 0, 1].every((part, index) => Math.abs((direction[index] as number) - part) < 0.001);
  const place = isUpright
    ? `OriginX="${round(e)}" OriginY="${round(f)}"`
    : `OriginX="0" OriginY="0" RenderTransform="${[...direction.map(part => round(part, 5)), round(e), round(f)].join()}"`;
  const written = characters.join('');
  // Braces at the beginning are a command there.
  const shown = escapeXml(written.startsWith('{') ? `{}${written}` : written);
  const indices = advancesOf(characters, width, advance).map(step => `,${step}`);
  return `<Glyphs ${place} FontRenderingEmSize="${round(size)}" FontUri="${fontUri}" UnicodeString="${shown}" Indices="${indices.join(';')}" Fill="${INVISIBLE}"/>`;
}

/** In hundredths of the text size. What is lost by rounding one is made up for by the next. */
function advancesOf(characters: readonly string[], width: number, advance: Advance): number[] {
  const natural = characters.map(character => Math.max(0, advance(character.charCodeAt(0))));
  const sum = natural.reduce((a, b) => a + b, 0);
  let [passed, written] = [0, 0];
  return natural.map(own => {
    passed += own + (width - sum) / characters.length;
    const step = Math.max(0, round(passed * 100 - written));
    written += step;
    return step;
  });
}
