import { clamp } from '../../../shared/clamp';
import { compact } from '../../../shared/compact';
import { groupBy } from '../../../shared/groupBy';
import { heaviest } from '../../../shared/heaviest';
import { textWidth } from '../../addedObjects/textRuns';
import type { PlainShape } from '../../content/plainShapes';
import { wordGrid } from '../../exports/spreadsheet/wordGrid';
import { groupLines } from '../../exports/spreadsheet/wordLines';
import { moveRect, type Rect } from '../../geometry/geometry';
import { cellFinder, type DrawnTable } from '../../tables/findDrawnTables';
import type { TextLook } from '../../text/lines/flow';
import { isRaised } from '../../text/raisedDigits';
import type { PrintedWord } from '../../text/rewriting/cutZone';
import { partsBeside } from '../../textStyle/textSpans';
import { SPAN_KEYS, shownSize, type TextSpan, type TextStyle } from '../../textStyle/textStyle';
import { CELL_MARGIN, differences, linesInCell, textStyle } from '../layout/boxObjects';
import { unbrokenCell } from '../layout/objectBox';
import { toHundredth } from '../layout/pushes';
import type { Cell, CellLook, TableBox } from './advancedExtras';
import { drawnLook, isRule } from './drawnLook';
import { sharesOf } from './tables';

type Printed = Pick<TableBox, 'cells' | 'size' | 'colWidths' | 'rowHeights' | 'looks' | 'rules'> & {
  /** Of the page. */
  area: Rect;
};

/** What is printed in the zone of a table, in page space. */
export interface PrintedParts {
  words: readonly PrintedWord[];
  shapes?: readonly PlainShape[];
  /** The family in which letters are written that look so. */
  familyOf?(look: TextLook): string;
}

/** Of letters, in a table that has none. */
const USUAL_SIZE = 10;

interface Grid {
  /** From the left, and from the top down. */
  xs: readonly number[];
  ys: readonly number[];
  /** Of each cell. */
  words: readonly (readonly (readonly PrintedWord[])[])[];
  /** Of each cell that covers others. */
  covers?: readonly (readonly Pick<CellLook, 'across' | 'down'>[])[];
}

/** The table that was printed in a zone of an upright page, by the words there. Null for what is none. */
export function printedTable(parts: PrintedParts, [x1, y1, x2, y2]: Rect): Printed | null {
  const { shapes = [] } = parts;
  const { columns, rows, words } = wordGrid(parts.words, shapes);
  if (rows.length < 2 && columns.length < 2) return null;
  const edges = (axis: 0 | 1) =>
    shapes.flatMap(({ rect }) => {
      const [near, far] = [rect[axis], rect[axis + 2] ?? 0];
      return isRule(rect) && far - near < (rect[3 - axis] ?? 0) - (rect[1 - axis] ?? 0)
        ? [(near + far) / 2]
        : [near, far];
    });
  const xs = edgesBetween(
    columns.map(({ x1, x2 }) => [x1, x2]),
    [x1, x2],
    edges(0),
  );
  const upwards = edgesBetween(
    rows.toReversed().map(({ bottom, top }) => [bottom, top]),
    [y1, y2],
    edges(1),
  );
  return tableIn({ xs, ys: upwards.reverse(), words, covers: words.map(row => coversIn(row, xs)) }, parts);
}

/** A text that reaches over empty cells covers them. */
const coversIn = (row: readonly (readonly PrintedWord[])[], xs: readonly number[]) =>
  row.map((words, column): Pick<CellLook, 'across'> => {
    const end = Math.max(...words.map(({ x, width }) => x + width));
    let across = 1;
    while (row[column + across]?.length === 0 && end > (xs[column + across] ?? 0) + IN_LINE) across++;
    return across > 1 ? { across } : {};
  });

/** Where items part: at what is printed there, else in the middle between them, and at the ends of their zone. */
function edgesBetween(
  items: readonly (readonly [near: number, far: number])[],
  [first, last]: readonly [number, number],
  printed: readonly number[],
) {
  const within = (from: number, to: number, wanted: number, usual = wanted) => {
    const found = printed.filter(at => at >= from && at <= to);
    return found.sort((a, b) => Math.abs(a - wanted) - Math.abs(b - wanted))[0] ?? usual;
  };
  const between = items.slice(1).map(([near], index) => {
    const before = items[index]?.[1] ?? near;
    return within(Math.min(before, near), Math.max(before, near), (before + near) / 2);
  });
  const [start = first, end = last] = [items[0]?.[0], items.at(-1)?.[1]];
  return [within(first, start, start, first), ...between, within(end, last, end, last)];
}

/** In points, from a rule to the text of the cell behind it. */
const BEHIND_RULE = 7;

/** The texts of two cells that touch each other were read as one word. */
function partedAtRules(word: PrintedWord, xs: readonly number[]): readonly PrintedWord[] {
  const { parts = [] } = word;
  const begins = parts.map(({ x }, at) => at > 0 && xs.some(edge => x > edge - IN_LINE && x < edge + BEHIND_RULE));
  if (!begins.includes(true)) return [word];
  const starts = parts.flatMap((_, at) => (at === 0 || begins[at] ? at : []));
  return starts.map((start, index) => asWord(parts.slice(start, starts[index + 1])));
}

/** What was written at once of a word. */
export type Part = Omit<PrintedWord, 'parts'>;

export function asWord(parts: readonly Part[]): PrintedWord {
  const [first, last] = [parts[0], parts.at(-1)] as [Part, Part];
  return { ...first, text: parts.map(({ text }) => text).join(''), width: last.x + last.width - first.x, parts };
}

/** The words of a line, cut where small letters are raised, as the number of a note behind an amount. */
function cutAtRaised(line: readonly PrintedWord[]): Piece[][] {
  const all = line.flatMap((word): readonly Part[] => word.parts ?? [word]);
  const tallest = all.reduce((most, part) => (part.height > most.height ? part : most), all[0] as Part);
  const isSmall = ({ y, height }: Part) => isRaised(y - tallest.y, height, tallest.height);
  return line.map(word => {
    const pieces: { parts: Part[]; isSmall: boolean }[] = [];
    for (const part of word.parts ?? [word]) {
      const last = pieces.at(-1);
      if (last?.isSmall === isSmall(part)) last.parts.push(part);
      else pieces.push({ parts: [part], isSmall: isSmall(part) });
    }
    return pieces.map(({ parts, isSmall }) => {
      const piece = pieces.length > 1 ? asWord(parts) : word;
      return isSmall ? { ...piece, beside: tallest.height } : piece;
    });
  });
}

/** `beside`: it is raised, and so high are the letters beside it. */
type Piece = PrintedWord & { beside?: number };

/** A printed table by its rules, where it has them: a cell then keeps all of its lines. */
export function ruledTable(parts: PrintedParts, { xs, ys, cells, table }: DrawnTable): Printed {
  const words = ys.slice(1).map(() => xs.slice(1).map((): PrintedWord[] => []));
  const covers = ys.slice(1).map(() => xs.slice(1).map((): Pick<CellLook, 'across' | 'down'> => ({})));
  for (const { row, column, span, down } of cells) {
    const line = covers[row];
    if (line) line[column] = compact({ across: span > 1 ? span : undefined, down: down > 1 ? down : undefined });
  }
  const cellAt = cellFinder([{ xs, ys, cells, table }]);
  const parted = parts.words.flatMap(word => partedAtRules(word, xs));
  for (const word of parted) {
    const { x, y, width, height } = word;
    const { row = 0, column = 0 } = cellAt?.(x + width / 2, y + height / 4) ?? {};
    words[row]?.[column]?.push(word);
  }
  return tableIn({ xs, ys, words, covers }, { ...parts, words: parted });
}

function tableIn(grid: Grid, { words, shapes = [], familyOf = ({ family }) => family }: PrintedParts): Printed {
  const { xs, ys } = grid;
  const area: Rect = [xs[0] ?? 0, ys.at(-1) ?? 0, xs.at(-1) ?? 0, ys[0] ?? 0];
  const [left, , , top] = area;
  const { rules, fills, marks } = drawnLook(
    shapes.map(shape => {
      const [x1, y1, x2, y2] = moveRect(shape.rect, [-left, -top]);
      return { ...shape, rect: [x1, -y2, x2, -y1] as const };
    }),
    xs.map(x => x - left),
    ys.map(y => top - y),
  );
  const size = heaviest(words.map(({ height }) => [toHundredth(height), 1] as const)) ?? USUAL_SIZE;
  const usual = textStyle({ size });
  const lines = grid.words.map(row => row.map(cell => groupLines(cell) as PrintedWord[][]));
  const pieces = lines.map(row => row.map(cell => cell.flatMap(cutAtRaised)));
  const styleOf = stylesOf(pieces.flat(3), familyOf);
  const aligned = xs.slice(1).map((_, column) =>
    alignment(
      lines.map(row => row[column] ?? []),
      column,
      grid,
    ),
  );
  const looks = lines.map((row, r) =>
    row.map((cell, c): CellLook => {
      const [fill, drawn] = [fills[r]?.[c], marks[r]?.[c]];
      const covers = grid.covers?.[r]?.[c];
      const [first] = cell;
      const like = first
        ? undefined
        : nearest(
            lines.map(row => row[c] ?? []),
            r,
          );
      const own = first ? cell : (lines[like ?? -1]?.[c] ?? []);
      const look = own.length ? placeOfLines(own, [like ?? r, c], grid, aligned[c]?.[like ?? r]) : {};
      // An empty cell of a total is bold like its others.
      const beside = first ? c : nearest(row, c);
      const { style, spans } = lettersOf(pieces[r]?.[beside ?? -1] ?? pieces[like ?? -1]?.[c] ?? [], styleOf);
      const letters = differences({ ...usual, ...style, ...look.style }, usual);
      return {
        ...look,
        ...(Object.keys(letters).length > 0 && { style: letters }),
        ...(first && spans.length > 0 && { spans }),
        ...covers,
        ...(fill && { fill }),
        ...(drawn && { marks: drawn }),
      };
    }),
  );
  const texts = lines.map(row => row.map(cell => cell.map(line => line.map(({ text }) => text).join(' ')).join('\n')));
  const table = {
    cells: texts,
    size,
    colWidths: sharesOf(xs),
    rowHeights: sharesOf(ys),
    looks,
    rules,
    area,
  };
  const fitting = { ...table, looks: fittingLooks(table, lines) };
  const box = boxOf(fitting);
  return { ...fitting, cells: texts.map((row, r) => row.map((_, c) => unbrokenCell(box, [r, c]))) };
}

function boxOf({ area: [x1, y1, x2, y2], ...table }: Printed): TableBox {
  return { ...table, id: '', page: '', kind: 'table', x: 0, y: 0, width: x2 - x1, height: y2 - y1 };
}

/** In percent: letters of another font are made as wide as the printed ones, within these limits. */
const [NARROWEST, WIDEST] = [70, 130];
/** In percent. What differs less isn't seen. */
const SEEN = 1.5;

/** Gives the style in which a word is written. */
function stylesOf(words: readonly Piece[], familyOf: (look: TextLook) => string) {
  const keyOf = ({ look, height }: PrintedWord) => JSON.stringify([look, toHundredth(height)]);
  const styles = new Map(
    [...groupBy(words, keyOf)].map(([key, alike]) => {
      const { look, height } = alike[0] as PrintedWord;
      const letters = look && { family: familyOf(look), bold: look.bold, italic: look.italic, color: look.color };
      const style: TextStyle = { ...textStyle({ size: toHundredth(height) }), ...letters };
      const printed = alike.reduce((sum, { width }) => sum + width, 0);
      const written = alike.reduce((sum, { text }) => sum + textWidth(text, style), 0);
      const scale = look && written > 0 ? clamp((100 * printed) / written, NARROWEST, WIDEST) : 100;
      return [key, Math.abs(scale - 100) > SEEN ? { ...style, hScale: toHundredth(scale) } : style] as const;
    }),
  );
  const raised = { size: 1, script: 'super' } as const;
  return (word: Piece): TextStyle => {
    const style = styles.get(keyOf(word)) as TextStyle;
    if (!word.beside) return style;
    return { ...style, ...raised, size: toHundredth(Math.min(word.beside, word.height / shownSize(raised))) };
  };
}

type Lines = readonly (readonly PrintedWord[])[];
type Align = 'left' | 'center' | 'right';

function extentOf(lines: Lines) {
  const words = lines.flat();
  return [Math.min(...words.map(({ x }) => x)), Math.max(...words.map(({ x, width }) => x + width))] as const;
}

/** Of its cell: such a text begins on the left, wherever it ends. */
const LONG = 0.7;
/** In points: what stands so nearly in line was meant to. */
const IN_LINE = 1;

/** How the texts of a column are aligned: by what they have in common, else each by its own place. */
function alignment(cells: readonly Lines[], column: number, { xs, covers }: Grid): (Align | undefined)[] {
  const rooms = cells.map((lines, row) => {
    if (!lines.length) return undefined;
    const [from, to] = extentOf(lines);
    const { across = 1 } = covers?.[row]?.[column] ?? {};
    const [left, right] = [from - (xs[column] ?? 0), (xs[column + across] ?? 0) - to];
    const isLong = to - from > LONG * (left + right + to - from);
    return { left, right, center: left - right, isAcross: across > 1, isLong };
  });
  const alike = (align: Align, value: number) =>
    rooms.filter(room => room && !room.isAcross && Math.abs(room[align] - value) < IN_LINE).length;
  return rooms.map(room => {
    if (!room) return undefined;
    const { left, right, center, isLong } = room;
    const isMiddle = Math.abs(center) < 2 * IN_LINE && left > 2 * CELL_MARGIN;
    const alone: Align = isMiddle ? 'center' : right < left - IN_LINE && !isLong ? 'right' : 'left';
    const counts = {
      left: alike('left', left),
      right: alike('right', right),
      center: isMiddle ? alike('center', center) : 0,
    };
    const most = Math.max(...Object.values(counts));
    return room.isAcross || most < 2 || counts[alone] === most
      ? alone
      : (['left', 'right', 'center'] as const).find(align => counts[align] === most);
  });
}

/** The place of the nearest cell with a text, rather not the first one: that is a heading. */
function nearest(cells: readonly Lines[], place: number) {
  const distance = (at: number) => Math.abs(at - place) + (at === 0 ? cells.length : 0);
  return cells.flatMap((lines, at) => (lines.length ? at : [])).sort((a, b) => distance(a) - distance(b))[0];
}

function placeOfLines(
  lines: Lines,
  [row, column]: Cell,
  { xs, ys, covers }: Grid,
  align: Align | undefined,
): Pick<CellLook, 'style' | 'indent' | 'drop'> {
  const [from, to] = extentOf(lines);
  const { across = 1 } = covers?.[row]?.[column] ?? {};
  const [first, last] = [lines[0]?.[0], lines.at(-1)?.[0]] as [PrintedWord, PrintedWord];
  const spacing = (first.y - last.y) / Math.max(1, lines.length - 1) / first.height;
  const indent = align === 'right' ? (xs[column + across] ?? 0) - to : from - (xs[column] ?? 0);
  return {
    style: { ...(spacing > 0 && { lineHeight: toHundredth(spacing) }), ...(align !== 'left' && { align }) },
    ...(align !== 'center' && { indent: toHundredth(Math.max(0, indent)) }),
    drop: toHundredth((ys[row] ?? 0) - first.y - ASCENT * first.height),
  };
}

/** The style of most letters of a cell, and the parts that look otherwise. */
function lettersOf(words: readonly (readonly Piece[])[], styleOf: (piece: Piece) => TextStyle) {
  const parts: { start: number; end: number; style: TextStyle }[] = [];
  let at = 0;
  for (const word of words) {
    for (const piece of word) {
      const [style, end] = [styleOf(piece), at + piece.text.length];
      const last = parts.at(-1);
      if (last?.style === style) last.end = end;
      else parts.push({ start: at, end, style });
      at = end;
    }
    at++;
  }
  const [[style] = []] = [...groupBy(parts, ({ style }) => style)]
    .map(([style, alike]) => [style, alike.reduce((sum, { start, end }) => sum + end - start, 0)] as const)
    .sort(([, a], [, b]) => b - a);
  const spans = partsBeside(
    style ?? {},
    parts.map(({ style, ...part }) => ({
      ...part,
      style: Object.fromEntries(SPAN_KEYS.flatMap(key => (key in style ? [[key, style[key]]] : []))),
    })),
  );
  return { style, spans: spans as TextSpan[] };
}

/** From the top of a line to its baseline, as a part of its size. */
const ASCENT = 0.8;
/** In percent of the width that letters have. */
const LEAST_WIDTH = 80;

/** Letters are made narrower until each cell has no more lines than were printed. */
function fittingLooks(table: Printed, printed: readonly (readonly Lines[])[]) {
  const box = boxOf(table);
  return table.looks?.map((row, r) =>
    row.map((look, c) => {
      const count = printed[r]?.[c]?.length ?? 0;
      const usual = look.style?.hScale ?? 100;
      for (let part = 100; count && part >= LEAST_WIDTH; part--) {
        const narrower =
          part < 100 ? { ...look, style: { ...look.style, hScale: toHundredth((usual * part) / 100) } } : look;
        const looks = table.looks?.map((line, at) => (at === r ? line.with(c, narrower) : line));
        if (linesInCell({ ...box, looks: looks ?? [] }, [r, c]).text.split('\n').length <= count) return narrower;
      }
      return look;
    }),
  );
}
