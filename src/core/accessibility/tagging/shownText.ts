import { type ContentOp, isNumber, isString } from '../../content/operands';
import { moveAlong, multiplyMatrices, type Point } from '../../document/geometry';
import type { FontInfo } from '../../pdfFonts/fontInfo';
import { courseOf, type TextCourse } from '../../text/courseOf';
import { translated, type Walk } from '../../text/walk';

/** What stands in for a font that is missing. */
const UNKNOWN_FONT: Pick<FontInfo, 'vertical' | 'type3' | 'em'> = { vertical: false, type3: false, em: 1 };
const UNKNOWN_WIDTH = 500;

/** So many dots in a row lead somewhere. */
const LEADER = 4;

/** A gap parts two pieces from this share of the font size on. */
const PIECE_GAP = 0.6;

/** Words are parted by so many thousandths of the font size where there is no blank. */
const WORD_GAP = 150;

/** What one operation shows, or several that can't be parted. */
export interface ShownText {
  /** By their ranks. */
  first: number;
  last: number;
  /** How many bytes. */
  chars: number;
  isBlank: boolean;
  /** Where the pen stands before and after it, in page space. */
  origin: Point;
  end: Point;
  /** How wide its first word is. */
  word: number;
  style: TextCourse;
  /** The font and the size. */
  look: string;
  isBold: boolean;
  /** It holds dots that lead from an entry to its page. */
  isLeader: boolean;
  /** Only where tables and lists are looked for. */
  pieces?: TextPiece[];
}

/** Glyphs without a wide gap between them. */
export interface TextPiece {
  text: string;
  /** Along the baseline, from the origin. */
  from: number;
  to: number;
}

/** Follows the pen past an operation that shows text. Its letters needn't be placed one by one for that. */
export function showText(walk: Walk, { op, args }: ContentOp, rank: number, wantsPieces: boolean): ShownText {
  const { font, fontKey, size, tc, tw, tz } = walk.state;
  const items = op === 'TJ' ? (args.findLast(Array.isArray) ?? []) : args.slice(-1);
  const th = font?.vertical ? 1 : tz / 100;
  const matrix = multiplyMatrices(walk.textMatrix, walk.state.ctm);
  const style = courseOf(walk.state, font ?? UNKNOWN_FONT, matrix);
  let [pen, chars, isBlank, dots, mostDots] = [0, 0, true, 0, 0];
  const pieces: TextPiece[] = [];
  let gap = Infinity;
  let word: number | undefined;

  for (const item of items) {
    if (isNumber(item)) {
      const move = (-item / 1000) * size * th;
      if (!isBlank && -item > WORD_GAP) word ??= pen;
      pen += move;
      gap += move * style.sx;
      continue;
    }
    if (!isString(item) || item.v.length === 0) continue;
    chars += item.v.length;
    const from = pen;
    let text = '';
    if (!font) pen += item.v.length * ((UNKNOWN_WIDTH / 1000) * size + tc) * th;
    for (const glyph of font?.decode(item.v) ?? []) {
      if (!isBlank && glyph.unicode === ' ') word ??= pen;
      const own = ((glyph.vertical?.advance ?? glyph.width) / 1000) * size;
      pen += (own + tc + (glyph.code === 32 && glyph.bytes === 1 ? tw : 0)) * th;
      if (wantsPieces) text += glyph.unicode;
      if (glyph.unicode === ' ') continue;
      isBlank &&= glyph.unicode.trim() === '' && glyph.unicode !== '';
      dots = glyph.unicode === '.' ? dots + 1 : 0;
      mostDots = Math.max(mostDots, dots);
    }
    isBlank &&= !!font;
    if (!wantsPieces) continue;
    const piece = pieces.at(-1);
    const to = pen * style.sx;
    if (!piece || Math.abs(gap) > PIECE_GAP * style.fs) pieces.push({ text, from: from * style.sx, to });
    else Object.assign(piece, { text: piece.text + text, to });
    gap = 0;
  }
  walk.textMatrix = font?.vertical ? translated(walk.textMatrix, 0, pen) : translated(walk.textMatrix, pen, 0);

  const origin: Point = [matrix[4], matrix[5]];
  return {
    first: rank,
    last: rank,
    chars,
    isBlank,
    origin,
    end: moveAlong(origin, style.u, pen * style.sx),
    word: (word ?? pen) * style.sx,
    style,
    look: `${fontKey}|${Math.round(style.fs * 10)}`,
    isBold: !!font?.bold,
    isLeader: mostDots >= LEADER,
    ...(wantsPieces && { pieces }),
  };
}
