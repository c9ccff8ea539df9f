import { type ContentOp, isNumber, isString } from '../../content/operands';
import { type Matrix, moveAlong, multiplyMatrices, type Point } from '../../geometry/geometry';
import type { FontInfo } from '../../pdfFonts/fontInfo';
import { courseOf, type TextCourse } from '../../text/glyphs/courseOf';
import { type GraphicsState, translated, type Walk } from '../../text/glyphs/walk';

/** What stands in for a font that is missing. */
const UNKNOWN_FONT: Pick<FontInfo, 'vertical' | 'type3' | 'em'> = { vertical: false, type3: false, em: 1 };
const UNKNOWN_WIDTH = 500;

/** So many dots or underscores in a row lead somewhere, or are there to be written on. */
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
  /** The first two glyphs, or a space for what the font doesn't tell. */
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
  /** The text holds dots that lead from an entry to its page, or a line to write on. */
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

/** How texts in one font, size and direction look. */
interface Look {
  state: GraphicsState;
  matrix: Matrix;
  style: TextCourse;
  /** The font and the size. */
  name: string;
}

/**
 * A class, since the engine of the browser soon puts what such literals make among its old objects: there they stay until
 * the whole memory is swept, long after their page.
 */
class Shown implements ShownText {
  last: number;
  chars = 0;
  isBlank = true;
  head = '';
  end: Point;
  style: TextCourse;
  look: string;
  isBold: boolean;
  isInvisible: boolean;
  isLeader = false;
  pieces?: TextPiece[];

  constructor(
    public first: number,
    public origin: Point,
    { style, name, state }: Look,
  ) {
    this.last = first;
    this.end = origin;
    this.style = style;
    this.look = name;
    this.isBold = !!state.font?.bold;
    this.isInvisible = state.paint.letterMode === 3;
  }
}

/** Tells where the texts of a page stand. Their letters needn't be placed one by one for that. */
export class TextPlaces {
  private look: Look | undefined;

  constructor(private readonly wantsPieces: boolean) {}

  /** Follows the pen past an operation that shows text. */
  show(walk: Walk, { op, args }: ContentOp, rank: number): ShownText {
    const { font, size, tc, tw, tz } = walk.state;
    const items = op === 'TJ' ? (args.findLast(Array.isArray) ?? []) : args.slice(-1);
    const th = font?.vertical ? 1 : tz / 100;
    const matrix = multiplyMatrices(walk.textMatrix, walk.state.paint.space);
    const look = this.lookOf(walk.state, matrix);
    const { style } = look;
    const shown = new Shown(rank, [matrix[4], matrix[5]], look);
    if (this.wantsPieces) shown.pieces = [];
    let [pen, dots, mostDots] = [0, 0, 0];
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
        shown.chars += item.v.length;
        shown.isBlank = false;
        pen += item.v.length * ((UNKNOWN_WIDTH / 1000) * size + tc) * th;
      }
      for (const glyph of font?.decode(item.v) ?? []) {
        const own = ((glyph.vertical?.advance ?? glyph.width) / 1000) * size;
        pen += (own + tc + (glyph.code === 32 && glyph.bytes === 1 ? tw : 0)) * th;
        if (shown.pieces) text += glyph.unicode;
        if (shown.head.length < 2) shown.head += glyph.unicode || ' ';
        if (glyph.unicode === ' ') continue;
        if (isLetter(glyph.unicode)) {
          shown.chars++;
          shown.isBlank = false;
          dots = 0;
          continue;
        }
        shown.isBlank &&= glyph.unicode.trim() === '';
        dots = LEADING.has(glyph.unicode) ? dots + 1 : 0;
        mostDots = Math.max(mostDots, dots);
      }
      if (!shown.pieces) continue;
      const piece = shown.pieces.at(-1);
      const to = pen * style.sx;
      if (!piece || Math.abs(gap) > PIECE_GAP * style.fs) shown.pieces.push({ text, from: from * style.sx, to });
      else Object.assign(piece, { text: piece.text + text, to });
      gap = 0;
    }
    walk.textMatrix = font?.vertical ? translated(walk.textMatrix, 0, pen) : translated(walk.textMatrix, pen, 0);
    shown.end = moveAlong(shown.origin, style.u, pen * style.sx);
    shown.isLeader = mostDots >= LEADER;
    return shown;
  }

  /** Mostly that of the text before. */
  private lookOf(state: GraphicsState, matrix: Matrix): Look {
    const { look } = this;
    const isSame =
      look &&
      look.state.font === state.font &&
      look.state.fontKey === state.fontKey &&
      look.state.size === state.size &&
      look.state.tz === state.tz &&
      look.state.paint.letterMode === state.paint.letterMode &&
      look.matrix[0] === matrix[0] &&
      look.matrix[1] === matrix[1] &&
      look.matrix[2] === matrix[2] &&
      look.matrix[3] === matrix[3];
    if (isSame) return look;
    const style = courseOf(state, state.font ?? UNKNOWN_FONT, matrix);
    this.look = { state: { ...state }, matrix, style, name: `${state.fontKey}|${Math.round(style.fs * 10)}` };
    return this.look;
  }
}
