import { fillOf } from '../../content/fill';
import { type ContentOp, isNumber, isString, type Operand } from '../../content/operands';
import { LINE_STARTS } from '../../content/operators';
import { type Matrix, multiplyMatrices, type Point } from '../../geometry/geometry';
import type { DecodedGlyph, FontInfo } from '../../pdfFonts/fontInfo';
import { isTakenBack, needsSpace, SPACE_GAP, STEP_BACK } from '../lines/cells';
import type { FragmentStyle, PageText, PlacedGlyph, ShownItem, ShowRecord, TextCell, TextFragment } from '../pageText';
import { arabicLetters } from './arabicLetters';
import { courseOf } from './courseOf';
import { joinAccent } from './joinAccent';
import type { ActualText } from './markedContent';
import { translated, type Walk } from './walk';

/** A gap parts two fragments from this share of the font size on. */
const FRAGMENT_GAP = 0.6;

// Classes, since the engine of the browser soon puts what literals make here, arrays too, among its old objects, where the
// first glyphs of a page would keep all others until the whole memory is swept: reading pages takes twice the time then.
// What is done for each glyph also does the same for all of them: the engine gives up its fast code, and makes it anew,
// each time that it meets something for the first time.

/** A long document has millions: each keeps its place, and tells all else from its font and its style. */
class Glyph implements PlacedGlyph, ShownItem {
  run = '';
  constructor(
    private readonly decoded: DecodedGlyph,
    private readonly style: FragmentStyle,
    private readonly x: number,
    private readonly y: number,
  ) {}

  get glyph() {
    return this;
  }
  get code() {
    return this.decoded.code;
  }
  get bytes() {
    return this.decoded.raw;
  }
  get text() {
    return this.decoded.unicode;
  }
  get origin(): Point {
    return [this.x, this.y];
  }
  get place(): Point {
    return placeOf(this.x, this.y, this.decoded, this.style);
  }
  get tx() {
    return moveOf(this.decoded, this.style);
  }
  get advance() {
    return this.tx * this.style.sx;
  }
  get width() {
    return widthOf(this.decoded, this.style);
  }
}

/** In text space, without spacings. */
const ownMove = ({ vertical, width }: DecodedGlyph, { size }: FragmentStyle) =>
  ((vertical?.advance ?? width) / 1000) * size;

const widthOf = (decoded: DecodedGlyph, style: FragmentStyle) => ownMove(decoded, style) * scaleOf(style) * style.sx;

/** With spacings. */
function moveOf(decoded: DecodedGlyph, style: FragmentStyle) {
  const { tc, tw } = style;
  const isSpace = decoded.bytes === 1 && decoded.code === 32;
  return (ownMove(decoded, style) + tc + (isSpace ? tw : 0)) * scaleOf(style);
}

const scaleOf = ({ font, tz }: Pick<FragmentStyle, 'font' | 'tz'>) => (font.vertical ? 1 : tz / 100);

class Cell implements TextCell {
  constructor(
    public text: string,
    readonly glyph: PlacedGlyph | undefined,
    readonly run: TextFragment,
  ) {}
}

class Fragment implements TextFragment {
  readonly glyphs: TextFragment['glyphs'];
  readonly cells: TextFragment['cells'];
  readonly shadows: TextFragment[] = [];
  mcid?: number;
  actual?: ActualText;
  constructor(
    readonly key: string,
    readonly stream: string,
    readonly op: number,
    public style: FragmentStyle,
    glyph: PlacedGlyph,
    text: string,
  ) {
    this.glyphs = Array.of(glyph) as [PlacedGlyph];
    this.cells = Array.of(new Cell(text, glyph, this)) as [TextCell];
  }
}

/** An empty list that has held something else than a number. */
export function listOfRecords<Item>(): Item[] {
  const list = Array.of<unknown>(undefined);
  list.pop();
  return list as Item[];
}

class Show implements ShowRecord {
  readonly items: ShowRecord['items'] = listOfRecords();
  constructor(
    readonly size: number,
    readonly th: number,
    readonly textMatrix: Matrix,
    readonly style?: FragmentStyle,
  ) {}
}

/** Reads the operation at `index`, which shows these strings and moves, into `text`, and moves the pen past it. */
export function showText(text: PageText, walk: Walk, index: number, items: readonly Operand[]) {
  const { font, size, tz } = walk.state;
  const th = font ? scaleOf({ font, tz }) : tz / 100;
  if (!font) {
    walk.content.opText.set(index, new Show(size, th, walk.textMatrix));
    if (!items.some(item => isString(item) && item.v.length > 0)) return;
    text.unreadable++;
    text.doubts.add('font');
    return;
  }

  const matrix = multiplyMatrices(walk.textMatrix, walk.state.paint.space);
  const style = styleOf(walk, font, matrix);
  if (!Number.isFinite(style.fs + style.sx + matrix[4] + matrix[5])) text.doubts.add('syntax');
  const { near } = text;
  if (near && !near.line(style, matrix[4], matrix[5])) return passText(text, walk, index, items, style);
  const record = new Show(size, th, walk.textMatrix, style);
  walk.content.opText.set(index, record);
  const used = text.used.get(font) ?? new Set();
  const span = walk.marks.actual;
  let run: TextFragment | undefined;
  let runCount = 0;
  /** In text space: how far the pen is from its start, and from the end of the last glyph. */
  let pen = 0;
  let gap = 0;

  function add(glyph: PlacedGlyph): TextFragment {
    const joined = span ? null : joinAccent(run?.cells[run.cells.length - 1], glyph.text, glyph);
    const cellText = asShown(span ? span.text : (joined ?? (glyph.text || '\ufffd')), glyph);
    if (span) {
      span.text = '';
      span.glyphs++;
    }

    const before = run ?? text.allRuns[text.allRuns.length - 1];
    const last = before?.cells[before.cells.length - 1];
    if (last?.text === ' ' && isTakenBack(last, glyph)) {
      last.text = '';
      gap = 0;
    }
    const distance = joined === null ? gap * style.sx : 0;
    if (!run || distance > FRAGMENT_GAP * style.fs || distance < STEP_BACK * style.fs) {
      const fragment = startFragment(walk, index, runCount++, style, glyph, cellText);
      text.allRuns.push(fragment);
      return fragment;
    }
    if (distance > SPACE_GAP * style.fs && needsSpace(run.cells, cellText))
      run.cells.push(new Cell(' ', undefined, run));
    run.glyphs.push(glyph);
    run.cells.push(new Cell(cellText, glyph, run));
    return run;
  }

  const [moveX, moveY] = font.vertical ? [matrix[2], matrix[3]] : [matrix[0], matrix[1]];
  for (const item of items) {
    if (isNumber(item)) {
      const move = (-item / 1000) * size * th;
      pen += move;
      gap += move;
      record.items.push(item);
    } else if (isString(item)) {
      for (const decoded of font.decode(item.v)) {
        used.add(decoded.code);
        if (decoded.guessed) text.doubts.add('widths');
        const tx = moveOf(decoded, style);
        const [x, y] = [matrix[4] + pen * moveX, matrix[5] + pen * moveY];
        const place = near && placeOf(x, y, decoded, style);
        if (!place || near?.letter(style, place[0], place[1], widthOf(decoded, style), tx * style.sx)) {
          const glyph = new Glyph(decoded, style, x, y);
          run = add(glyph);
          glyph.run = run.key;
          record.items.push(glyph);
        }
        pen += tx;
        gap = 0;
      }
    }
  }
  if (used.size) text.used.set(font, used);
  walk.textMatrix = font.vertical ? translated(walk.textMatrix, 0, pen) : translated(walk.textMatrix, pen, 0);
}

/** Moves the pen past a line far from all zones. It is never one of vertical writing. */
function passText(text: PageText, walk: Walk, index: number, items: readonly Operand[], style: FragmentStyle) {
  if (!text.near?.wantsCodes && isPenLeft(walk.content.ops, index)) return;
  const { font, size } = style;
  const used = text.used.get(font) ?? new Set();
  const th = scaleOf(style);
  let pen = 0;
  for (const item of items) {
    if (isNumber(item)) pen += (-item / 1000) * size * th;
    else if (isString(item)) {
      for (const decoded of font.decode(item.v)) {
        used.add(decoded.code);
        if (decoded.guessed) text.doubts.add('widths');
        pen += moveOf(decoded, style);
      }
    }
  }
  if (used.size) text.used.set(font, used);
  walk.textMatrix = translated(walk.textMatrix, pen, 0);
}

const SETS = new Set('Tf Tc Tw g rg k G RG K ET'.split(' '));

/** Whether what comes after this operation is placed without regard to where the pen is. */
function isPenLeft(ops: readonly ContentOp[], index: number) {
  let next = index + 1;
  while (SETS.has(ops[next]?.op ?? '')) next++;
  const { op = '' } = ops[next] ?? {};
  return op === 'BT' || LINE_STARTS.has(op);
}

/**
 * Where a word may be broken, some programs show a hyphen at the end of the line, and others a blank or nothing within it,
 * or letters that are drawn as one. Some fonts call any hyphen so.
 */
const asShown = (text: string, glyph: PlacedGlyph) =>
  text.includes('\u00ad')
    ? text.replace(/\u00ad(?=\p{L})/gu, '').replaceAll('\u00ad', /^\s+$/.test(glyph.text) || !glyph.width ? '' : '-')
    : arabicLetters(text);

function startFragment(walk: Walk, op: number, count: number, style: FragmentStyle, glyph: PlacedGlyph, text: string) {
  const stream = walk.content.id;
  const key = `${stream && `${stream}#`}${op}.${count}`;
  const fragment = new Fragment(key, stream, op, style, glyph, text);
  if (!walk.caller && walk.marks.mcid !== undefined) fragment.mcid = walk.marks.mcid;
  if (walk.marks.actual) fragment.actual = walk.marks.actual;
  return fragment;
}

function styleOf(walk: Walk, font: FontInfo, matrix: Matrix): FragmentStyle {
  const { fontKey, size, tc, tw, tz, ts, paint } = walk.state;
  const [a, b, c, d] = matrix;
  const fill = fillOf(paint.fill, walk.caller !== undefined);
  const tr = paint.letterMode;
  return {
    fontKey,
    font,
    size,
    tc,
    tw,
    tz,
    ts,
    tr,
    apart: 0,
    fill,
    linear: [a, b, c, d],
    ...courseOf(walk.state, font, matrix),
  };
}

function placeOf(x: number, y: number, { vertical, width }: DecodedGlyph, style: FragmentStyle): Point {
  if (!vertical && style.ts === 0) return [x, y];
  const { font, linear, ts } = style;
  // A glyph of a column gets the baseline from which ascent and descent reach equally far past its middle.
  const across = vertical ? width / 2 - vertical.left - (font.ascent + font.descent) / 2 : 0;
  const aside = (across / 1000) * style.size * (style.tz / 100);
  return [x + aside * linear[0] + ts * linear[2], y + aside * linear[1] + ts * linear[3]];
}
