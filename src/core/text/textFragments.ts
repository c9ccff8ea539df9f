// Where the text lies that the rendering engine reports for a page. Only upright text has a place.
import type { Matrix, Rect } from '../geometry/geometry';

/** Text shown with one matrix and one font. */
export interface TextFragment {
  str: string;
  transform: Matrix;
  width: number;
  height: number;
  fontName: string;
}

export function fragmentBox({ transform: [a, b, c, d, x, y], width, height }: TextFragment): Rect | null {
  if (Math.abs(b) > 0.01 || Math.abs(c) > 0.01 || a <= 0) return null;
  const size = height || Math.abs(d);
  return [x, y - 0.22 * size, x + width, y + 0.85 * size];
}

/** The width of a character, in any unit: only the proportions within a fragment count. */
type Measure = (character: string, fragment: TextFragment) => number;

/** In reading order, on one line. */
export function textInZones(fragments: readonly TextFragment[], zones: readonly Rect[], measure: Measure): string {
  const pieces = fragments.flatMap(fragment => zones.flatMap(zone => pieceIn(zone, fragment, measure) ?? []));
  type Piece = (typeof pieces)[number];
  const onOneLine = (a: Piece, b: Piece) => Math.abs(a.y - b.y) <= Math.min(a.height, b.height) / 2;
  return pieces
    .sort((a, b) => (onOneLine(a, b) ? a.start - b.start : b.y - a.y))
    .map((piece, index) => {
      const before = pieces[index - 1];
      const goesOn = before && onOneLine(before, piece) && piece.start - before.end <= 0.15 * piece.height;
      return goesOn ? piece.text : ` ${piece.text}`;
    })
    .join('')
    .replace(/\s+/g, ' ')
    .trim();
}

/** The characters whose middles lie in a zone that covers half of their height or more. */
function pieceIn(zone: Rect, fragment: TextFragment, measure: Measure) {
  const box = fragmentBox(fragment);
  if (!box || Math.min(box[3], zone[3]) - Math.max(box[1], zone[1]) < (box[3] - box[1]) / 2) return undefined;
  const [from, to] = [Math.max(zone[0], box[0]), Math.min(zone[2], box[2])];
  if (to - from < 1) return undefined;

  const measured = Array.from(fragment.str, character => ({ character, share: measure(character, fragment) }));
  const unit = fragment.width / (measured.reduce((sum, { share }) => sum + share, 0) || 1);
  let [text, start, end, left] = ['', 0, 0, box[0]];
  for (const { character, share } of measured) {
    const right = left + share * unit;
    if ((left + right) / 2 >= from && (left + right) / 2 <= to) {
      if (!text) start = left;
      text += character;
      end = right;
    }
    left = right;
  }
  const [, , , size, , y] = fragment.transform;
  return text.trim() ? { text, start, end, y, height: fragment.height || Math.abs(size) } : undefined;
}
