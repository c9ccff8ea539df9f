// Where rules, fills and pictures stand once the text has moved.
import type { MovedPart, MovedRules } from '../../document/pageRef';
import { boundsOf, dot, inflate, moveRect, type Point, type Rect, rectCorners } from '../../geometry/geometry';
import { moveAt } from '../../pageObjects/moveAt';
import type { PrintedDrawing } from '../../pageObjects/printedDrawings';
import type { FlowingDrawing, PushesAround } from './drawnAround';
import { isAtFoot } from './feet';
import type { LeavingRows } from './leavingRows';
import type { FlowInputs } from './pageFlow';
import { extentsAt, rectAt } from './pushes';
import { downAt } from './standing';
import type { GrownRow } from './tableRows';
import type { TextOfRule } from './textOfRule';

/** In points: the last rule of a table lies lower than its text, and may lie lower than any text of the page. */
export const BELOW_TEXT = 6;

/** Rules, fills and pictures that have moved with the text. */
export interface PlacedDrawing extends PrintedDrawing {
  /** Where they stood when the editor was opened. */
  from: Rect;
  by: Point;
  /** So much of that takes it to another column. */
  aside?: Point;
  /** How its rules had moved by then. */
  before?: MovedRules;
  /** What of it has gone farther than that since the file was written, in the places of the file. */
  parts?: readonly MovedPart[];
  /** It goes to a further page, with the text in it. */
  leaves?: true;
  /** At least the end of this text does, and may take it along. */
  goesWith?: TextOfRule;
  /** It goes with that: see `withRules`. */
  isAlong?: true;
  /** And it stays as well, under the last row of a table. */
  endsRow?: true;
  /** Only these rows of it do: where they are in the file, and how they would stand. */
  leavingRows?: { rect: Rect; parts: readonly MovedPart[] | undefined };
  /** The same of a picture without text: it can't be drawn anew, and is taken there as it looks. */
  goesOn?: true;
  /** The rule over footnotes, all of which leave. */
  isOverNone?: true;
}

interface Moves {
  /** How far drawings go down, by their keys. */
  pushed: ReadonlyMap<string, number>;
  /** How far some go to another column besides. */
  asides: ReadonlyMap<string, Point>;
  /** How far paragraphs have gone, by theirs. */
  texts: ReadonlyMap<string, Point>;
  rows: PushesAround['rows'];
  rowsBefore: PushesAround['rows'];
  /** Those that go to a further page. */
  leaving: ReadonlyMap<string, LeavingRows>;
  /** How far what stands at the foot goes down, by the keys of its paragraphs. */
  risen: ReadonlyMap<string, number>;
}

/** Those that have moved. */
export function placedDrawings(
  drawings: readonly FlowingDrawing[],
  inputs: FlowInputs,
  { pushed, asides, texts, rows, rowsBefore, leaving, risen }: Moves,
): PlacedDrawing[] {
  const { rotation } = inputs.geom;
  const flowing = drawings.flatMap(
    ({ key, drawing, on, pushedBefore, aside: asideBefore = [0, 0] }): PlacedDrawing[] => {
      const drop = on === undefined ? downAt(rotation, (pushed.get(key) ?? 0) - pushedBefore) : texts.get(on);
      const aside = asides.get(key);
      const along = on === undefined ? aside : inputs.coverMoves?.get(String(drawing.rect));
      const by: Point = drop && along ? [drop[0] + along[0], drop[1] + along[1]] : (drop ?? [0, 0]);
      const old = inputs.movedBefore?.find(({ zone }) => String(zone) === String(drawing.rect));
      const from = old
        ? boundsOf(rectCorners(drawing.rect).map(([x, y]) => [x + moveAt([x, y], old)[0], y + moveAt([x, y], old)[1]]))
        : drawing.rect;
      const gone = leaving.get(key);
      const up = dot(asideBefore, downAt(rotation, -1));
      const inFile = (grown: readonly GrownRow[] = []) => grown.map(({ low, by }) => ({ low: low - up, by }));
      const partsWith = (shut: readonly GrownRow[] = []) =>
        partsOf(drawing, inputs, inFile([...(rows.get(key) ?? []), ...shut]), inFile(rowsBefore.get(key)));
      const parts = partsWith(gone?.shut);
      const { along: across, perp } = extentsAt(drawing.rect, rotation);
      return parts || gone || by.some(length => Math.abs(length) > 0.01)
        ? [
            {
              ...drawing,
              from,
              by,
              ...(aside && { aside }),
              ...(old && { before: old }),
              ...(parts && { parts }),
              ...(gone &&
                (gone.shut.length
                  ? {
                      leavingRows: {
                        rect: rectAt({ along: across, perp: [perp[0], gone.below - up] }, rotation),
                        parts: partsWith() ?? old?.parts,
                      },
                    }
                  : { leaves: true })),
            },
          ]
        : [];
    },
  );
  return [...flowing, ...risenRules(inputs, risen)];
}

/** The rule over footnotes stays over them. */
function risenRules(
  { drawings = [], movedBefore = [], blocks, feet, geom, notes }: FlowInputs,
  risen: ReadonlyMap<string, number>,
) {
  const { rule, down = 0, blocks: [highest] = [] } = notes ?? {};
  if (!rule?.down && ![...risen.values()].some(Boolean)) return [];
  const places = blocks.flatMap(({ key, bbox }) => (feet.has(key) ? { key, ...extentsAt(bbox, geom.rotation) } : []));
  return drawings.flatMap((drawing): PlacedDrawing[] => {
    const { perp } = extentsAt(drawing.rect, geom.rotation);
    const below = places.filter(foot => foot.perp[0] < perp[0]).map(({ key }) => risen.get(key) ?? 0);
    const isOverNotes = rule && String(drawing.rect) === String(rule.of.rect);
    const grown = below.length && isAtFoot(drawing.rect, places, geom) ? Math.min(...below) : 0;
    const push = isOverNotes ? rule.down + (risen.get(highest?.key ?? '') ?? down) - down : grown;
    const before = movedBefore.find(({ zone }) => String(zone) === String(drawing.rect))?.by ?? [0, 0];
    const from = moveRect(drawing.rect, before);
    const isOverNone = isOverNotes && rule.isGone;
    return push ? [{ ...drawing, from, by: downAt(geom.rotation, push), ...(isOverNone && { isOverNone }) }] : [];
  });
}

export const sumOf = (rows: readonly GrownRow[] = []) => rows.reduce((sum, { by }) => sum + by, 0);

/** What lies below the rows that have grown, with how far it had gone before; nothing where none has changed. */
function partsOf(
  { rect }: PrintedDrawing,
  { movedBefore = [], geom: { rotation } }: FlowInputs,
  rows: readonly GrownRow[] = [],
  before: readonly GrownRow[] = [],
): MovedPart[] | undefined {
  const changes = new Map<number, number>();
  const change = ({ low, by }: GrownRow, sign: number) => changes.set(low, (changes.get(low) ?? 0) + sign * by);
  for (const row of rows) change(row, 1);
  for (const row of before) change(row, -1);
  const changed = [...changes].filter(([, by]) => Math.abs(by) > 0.01);
  if (!changed.length) return undefined;
  const { along, perp } = extentsAt(inflate(rect, BELOW_TEXT), rotation);
  const old = movedBefore.find(({ zone }) => String(zone) === String(rect))?.parts ?? [];
  const parts = new Map(old.map(part => [String(part.zone), part]));
  for (const [low, by] of changed) {
    const zone = rectAt({ along, perp: [perp[0], low] }, rotation);
    const [x, y] = parts.get(String(zone))?.by ?? [0, 0];
    const [dx, dy] = downAt(rotation, by);
    parts.set(String(zone), { zone, by: [x + dx, y + dy] });
  }
  return [...parts.values()].filter(({ by }) => Math.hypot(...by) > 0.01);
}
