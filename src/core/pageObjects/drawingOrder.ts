import type { ObjectEdit } from './objectEdit';
import type { PageObject } from './pageObject';

/** From the lowest to the one on top: each edit sends its object in front of all before it, or behind them. */
export function drawingOrder(objects: readonly PageObject[], edits: readonly ObjectEdit[]): readonly PageObject[] {
  const heights = new Map(
    edits.map(({ id, order }, rank) => [id, order === 'front' ? rank + 1 : order === 'back' ? rank - edits.length : 0]),
  );
  const heightOf = ({ key }: PageObject) => heights.get(key) ?? 0;
  return objects.toSorted((a, b) => heightOf(a) - heightOf(b));
}
