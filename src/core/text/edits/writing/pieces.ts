import { dot, type Point, type Rect, unionOf } from '../../../geometry/geometry';
import { boundsOfGlyphs } from '../../boundsOfGlyphs';
import { isBlank } from '../../lines/cells';
import type { TextFragment } from '../../pageText';
import { type Pen, penOf } from '../letters/pen';
import { type BlockPlan, type NewLine, pointIn } from '../planBlock';
import { decorationsOf, frameOf, movedUnderlines } from './decorations';
import type { PageWriter } from './pageWriter';
import { isLike, type Setting } from './setting';
import { type PlacedMark, writeMarks } from './writeMarks';

/** What is drawn for a line, in the place that one line of the old text had in the content. */
export interface Piece {
  /** That line's first fragment. */
  after: TextFragment;
  marks: PlacedMark[];
  added?: number | undefined;
  /** Lines and areas behind and over the text, as operations. */
  behind?: string;
  over?: string;
}

export function piecesOf(plan: BlockPlan): Piece[] {
  const { behind, over } = frameOf(plan);
  const composed = plan.composed.map(line => ({
    after: line.after,
    added: line.added,
    marks: withCopies(composedMarks(plan, line)),
    ...decorationsOf(plan, line),
  }));
  const moved = plan.moved.map(line => ({
    after: line.line.runs[0],
    marks: line.line.runs.flatMap(run => standingMarks(run, line.by)),
    over: movedUnderlines(line),
  }));
  const { n } = plan.style;
  const heights = [
    ...plan.composed.map(({ across }) => across + dot(plan.offset, n)),
    ...plan.moved.map(({ line, by }) => dot(line.origin, n) + dot(by, n)),
  ];
  const all: Piece[] = [...composed, ...moved];
  const ranks = all.map((_, index) => index);
  // From the top down, as it is read. Columns are in this order already.
  if (moved.length) ranks.sort((a, b) => (heights[b] as number) - (heights[a] as number));
  const pieces = ranks.map(rank => all[rank] as Piece);
  const [first, last] = [pieces[0], pieces.at(-1)];
  if (first && behind) first.behind = behind + (first.behind ?? '');
  if (last && over) last.over = (last.over ?? '') + over;
  return pieces;
}

const composedMarks = (plan: BlockPlan, { letters, across }: NewLine): PlacedMark[] =>
  letters.flatMap(({ letter, along }) =>
    letter.marks.map((mark, index) => ({
      ...mark,
      at: pointIn(plan, along + mark.along, across + mark.above),
      u: plan.style.u,
      run: letter.run,
      actual: letter.old?.glyphs[index]?.run.actual,
    })),
  );

/** With the copies that make them look bold, each where it stood in the content. */
function withCopies(marks: PlacedMark[]): PlacedMark[] {
  const pens = new Map<Pen, Pen[]>();
  const copiesOf = (pen: Pen) => {
    const copies = pens.get(pen) ?? pen.shadows?.map(({ fill, tr }) => ({ ...pen, fill, tr })) ?? [];
    pens.set(pen, copies);
    return copies;
  };
  const most = Math.max(0, ...marks.map(mark => mark.pen.shadows?.length ?? 0));
  const copies = Array.from({ length: most }, (_, index) =>
    marks.flatMap(mark => {
      const pen = copiesOf(mark.pen)[index];
      const [x, y] = mark.pen.shadows?.[index]?.offset ?? [0, 0];
      const run = mark.run.shadows[index] ?? mark.run;
      return pen ? { ...mark, at: [mark.at[0] + x, mark.at[1] + y] as const, pen, run, actual: run.actual } : [];
    }),
  );
  return [marks, ...copies].flat();
}

/** Glyph for glyph as it stands. */
export function standingMarks(run: TextFragment, [x, y]: Point): PlacedMark[] {
  if (run.boxes) return [];
  const pen = penOf(run.style);
  const marks = run.glyphs.map(({ origin, code, width }) => ({
    along: 0,
    above: 0,
    at: [origin[0] + x, origin[1] + y] as const,
    u: run.style.u,
    pen,
    shown: run.style.font.codeBytes([code]),
    advance: width + pen.tc * pen.th * pen.sx,
    run,
    actual: run.actual,
  }));
  return withCopies(marks);
}

/** The operations that draw the pieces, each as if it still stood where its text comes from. */
export function writePieces(
  pieces: readonly Piece[],
  settingOf: (run: TextFragment) => Setting,
  writer: PageWriter,
): string {
  const parts: string[] = [];
  let waiting: PlacedMark[] = [];
  let added: number | undefined;
  function flush() {
    const [first] = waiting;
    const setting = first && settingOf(first.run);
    const tag = setting?.tag?.mcid !== undefined && added ? { ...setting.tag, name: 'P', added } : setting?.tag;
    if (setting)
      parts.push(writer.within({ ...setting, ...(tag && { tag }) }, writeMarks(waiting, writer), boxOf(waiting)));
    waiting = [];
  }
  const draw = (drawing: string | undefined, { after }: Piece) => {
    if (!drawing) return;
    flush();
    parts.push(writer.within({ ...settingOf(after), tag: { name: 'Artifact' }, clip: null }, drawing));
  };
  for (const piece of pieces) {
    if (piece.added !== added) flush();
    added = piece.added;
    draw(piece.behind, piece);
    for (const mark of piece.marks) {
      const last = waiting.at(-1);
      if (last && last.run !== mark.run && !isLike(settingOf(last.run), settingOf(mark.run))) flush();
      waiting.push(mark);
    }
    draw(piece.over, piece);
  }
  flush();
  return parts.join('\n');
}

/** Around the text that stood there. */
function boxOf(marks: readonly PlacedMark[]): Rect | undefined {
  const runs = new Set(marks.map(mark => mark.run));
  const boxes = Array.from(runs, ({ glyphs, style }) =>
    boundsOfGlyphs(
      glyphs.filter(glyph => !isBlank(glyph.text)),
      style,
      0.5,
      0,
    ),
  );
  return boxes.length ? boxes.reduce(unionOf) : undefined;
}
