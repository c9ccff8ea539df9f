import { type ContentOp, isNumber, isString } from '../../content/operands';
import { moveAlong, multiplyMatrices, type Point } from '../../document/geometry';
import type { FontInfo } from '../../pdfFonts/fontInfo';
import { courseOf, type TextCourse } from '../../text/courseOf';
import { translated, type Walk } from '../../text/walk';

/** What stands in for a font that is missing. */
const UNKNOWN_FONT: Pick<FontInfo, 'vertical' | 'type3' | 'em'> = { vertical: false, type3: false, em: 1 };
const UNKNOWN_WIDTH = 500;

/** So many of these in a row lead somewhere, or are there to be written on. */
const LEADER = 4;
const LEADING = new Set(['.', '…', '·', '_']);

/** A gap parts two pieces from this share of the font size on. */
const PIECE_GAP = 0.6;

/** What one operation shows, or several that can't be parted. */
export interface ShownText {
  /** By their ranks. */
  first: number;
  last: number;
  /** How many letters: neither digits nor signs. */
  chars: number;
  isBlank: boolean;
  /** Its first two glyphs, or a space for what the font doesn't tell. */
  head: string;
  /** Where the pen stands before and after it, in page space. */
  origin: Point;
  end: Point;
  style: TextCourse;
  /** The font and the size. */
  look: string;
  isBold: boolean;
  /** As the text that is recognised on a scan. */
  isInvisible: boolean;
  /** It holds dots that lead from an entry to its page, or a line to write on. */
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

/** Fast, since it is asked of millions. What the font doesn't tell may be one. */
function isLetter(glyph: string) {
  const code = glyph.charCodeAt(0);
  if (code < 0xc0) return (code > 0x60 && code < 0x7b) || (code > 0x40 && code < 0x5b);
  // Punctuation, arrows, boxes; and the signs of fonts that have nothing else.
  return !(code >= 0x2000 && code < 0x2c00) && code !== 0x3000 && !(code >= 0xf000 && code < 0xf100);
}

/** Follows the pen past an operation that shows text. Its letters needn't be placed one by one for that. */
export function showText(walk: Walk, { op, args }: ContentOp, rank: number, wantsPieces: boolean): ShownText {
  const { font, fontKey, size, tc, tw, tz, tr } = walk.state;
  const items = op === 'TJ' ? (args.findLast(Array.isArray) ?? []) : args.slice(-1);
  const th = font?.vertical ? 1 : tz / 100;
  const matrix = multiplyMatrices(walk.textMatrix, walk.state.ctm);
  const style = courseOf(walk.state, font ?? UNKNOWN_FONT, matrix);
  let [pen, chars, isBlank, head, dots, mostDots] = [0, 0, true, '', 0, 0];
  const pieces: TextPiece[] = [];
  let gap = Infinity;

  for (const item of items) {
    if (isNumber(item)) {
      const move = (-item / 1000) * size * th;
      pen += move;
      gap += move * style.sx;
      continue;
    }
    if (!isString(item) || item.v.length === 0) continue;
    const from = pen;
    let text = '';
    if (!font) {
      chars += item.v.length;
      isBlank = false;
      pen += item.v.length * ((UNKNOWN_WIDTH / 1000) * size + tc) * th;
    }
    for (const glyph of font?.decode(item.v) ?? []) {
      const own = ((glyph.vertical?.advance ?? glyph.width) / 1000) * size;
      pen += (own + tc + (glyph.code === 32 && glyph.bytes === 1 ? tw : 0)) * th;
      if (wantsPieces) text += glyph.unicode;
      if (head.length < 2) head += glyph.unicode || ' ';
      if (glyph.unicode === ' ') continue;
      if (isLetter(glyph.unicode)) {
        chars++;
        isBlank = false;
        dots = 0;
        continue;
      }
      isBlank &&= glyph.unicode.trim() === '';
      dots = LEADING.has(glyph.unicode) ? dots + 1 : 0;
      mostDots = Math.max(mostDots, dots);
    }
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
    head,
    origin,
    end: moveAlong(origin, style.u, pen * style.sx),
    style,
    look: `${fontKey}|${Math.round(style.fs * 10)}`,
    isBold: !!font?.bold,
    isInvisible: tr === 3,
    isLeader: mostDots >= LEADER,
    ...(wantsPieces && { pieces }),
  };
}
