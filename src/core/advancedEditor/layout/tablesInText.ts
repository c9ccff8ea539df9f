// Tables that were added to a page among its text, or made of printed ones, take a place of their own there as these do.
import type { AddedObject } from '../../addedObjects/addedObject';
import { tableOfPart } from '../../addedObjects/textOfPage';
import { inflate, intersect, moveRect, type Rect, unionOf } from '../../geometry/geometry';
import type { TextBlock } from '../../text/lines/textBlocks';
import { fromTop, sharesColumn } from './columns';
import { type FlowingDrawing, middleOf } from './drawnAround';
import type { FlowInputs } from './pageFlow';
import { extentsAt } from './pushes';
import { downAt, sameAngle } from './standing';
import { tableBoxes } from './tableBoxes';

/** All places are in page space. */
export interface TableInText {
  id: string;
  /** Where it stood when the editor was opened. */
  rect: Rect;
  /** By so much it has become higher since, and what is below makes room for that. */
  grown: number;
  /** It can be parted between its rows. */
  canPart: boolean;
}

/** Of the texts of a page: by how much each had been pushed when the editor was opened. */
const pushesBefore = ({ before }: Pick<FlowInputs, 'before'>) =>
  new Map(before.edits.map(({ id, style }) => [id, style?.pushed ?? 0]));

/** Where the texts of a page stood when the editor was opened. Of what had gone to another page, none is left. */
export function placesBefore(texts: readonly TextBlock[], inputs: Pick<FlowInputs, 'before'>): Rect[] {
  const pushed = pushesBefore(inputs);
  const gone = new Set(inputs.before.edits.flatMap(({ id, text }) => (text ? [] : id)));
  return texts.flatMap(({ key, bbox, angle }) =>
    gone.has(key) ? [] : [moveRect(bbox, downAt(angle, pushed.get(key) ?? 0))],
  );
}

/** The tables of an earlier day, unless they were put over a text. */
export function tablesOn(
  objects: readonly AddedObject[],
  texts: readonly TextBlock[],
  inputs: Pick<FlowInputs, 'before' | 'geom'>,
): TableInText[] {
  const tables = new Map<string, Rect>();
  for (const { id, rect } of objects) {
    const table = tableOfPart(id);
    const known = table && tables.get(table);
    if (table) tables.set(table, known ? unionOf(known, rect) : rect);
  }
  if (!tables.size) return [];
  const places = placesBefore(texts, inputs).map(place => inflate(place, -2));
  const whole = new Set(tableBoxes(objects, '', inputs.geom).map(({ box }) => box.id));
  return Array.from(tables, ([id, rect]) => ({ id, rect, grown: 0, canPart: whole.has(id) })).filter(
    ({ rect }) => !places.some(place => intersect(place, rect)),
  );
}

/** Tables as drawings of the page, where its file would have them. */
export function drawnTables(inputs: FlowInputs, flowing: readonly TextBlock[]): FlowingDrawing[] {
  const { tables = [], geom } = inputs;
  if (!tables.length) return [];
  const pushed = pushesBefore(inputs);
  const texts = flowing
    .filter(({ angle }) => sameAngle(angle, geom.rotation))
    .map(({ key, bbox }) => {
      const { along, perp } = extentsAt(bbox, geom.rotation);
      const push = pushed.get(key) ?? 0;
      return { along, perp: [perp[0] - push, perp[1] - push] as const, push };
    });
  return tables.map(({ id, rect, grown, canPart }) => {
    const { along, perp } = extentsAt(rect, geom.rotation);
    const column = fromTop(texts.filter(text => sharesColumn(text, { along, perp })));
    const below = column.findIndex(text => middleOf(text) < middleOf({ along, perp }));
    const above = below < 0 ? column.at(-1) : column[below - 1];
    const pushedBefore = (column[below] ?? above)?.push ?? 0;
    // Its text may have made room for it: in the file, that stands nearer to what is above.
    const roof = above ? above.perp[0] + above.push : Infinity;
    const low = perp[0] + pushedBefore;
    return {
      key: id,
      drawing: { rect, images: [{ key: id, rect }], shapes: [] },
      along,
      perp: [low, Math.max(low + 1, Math.min(perp[1] + pushedBefore, roof))],
      pushedBefore,
      rules: { across: [], down: [] },
      inside: new Set(),
      added: { grown, canPart },
    };
  });
}
