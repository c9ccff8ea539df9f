// The engine reads the text of all layers, seen or not. Who copies what he sees of a plan must not take along the rest.
import type { Matrix } from '../../../core/geometry/geometry';
import type { LayerLetter } from '../../../core/layers/lettersOnLayers';
import { groupBy } from '../../../shared/groupBy';
import { type PageView, visibleLayers } from '../editing/pageView';
import { objectsOf } from '../opening/objectsOf';

/** In units of the page: as far apart, two readings place the same letter. */
const CELL = 1;

const cellOf = (x: number, y: number) => `${Math.round(x / CELL)} ${Math.round(y / CELL)}`;
const NEAR = [-CELL, 0, CELL];

/** Tells which texts of a page, as the engine gives them, are on a layer that the window shows. */
export async function seenOnLayers(view: PageView): Promise<(item: object) => boolean> {
  const layers = await visibleLayers(view).catch(() => new Map<string, boolean>());
  if ([...layers.values()].every(Boolean)) return () => true;
  const [{ lettersOnLayers }, doc] = await Promise.all([
    import('../../../core/layers/lettersOnLayers'),
    objectsOf(view.pdf).catch(() => undefined),
  ]);
  // Only the engine can read a damaged file.
  if (doc?.getPageCount() !== view.pdf.numPages) return () => true;
  const letters = lettersOnLayers(doc.getPage(view.pageIndex), layers);
  if (!letters.some(({ isHidden }) => isHidden)) return () => true;
  const placed = groupBy(letters, ({ glyph: { origin } }) => cellOf(...origin));

  return item => {
    if (!('transform' in item && 'str' in item)) return true;
    const [, , , , x, y] = item.transform as Matrix;
    const text = String(item.str);
    // Other languages of a plan often stand on layers at the same place.
    const isIts = ({ glyph }: LayerLetter) => text.includes(glyph.text);
    const there = NEAR.flatMap(dx => NEAR.flatMap(dy => placed.get(cellOf(x + dx, y + dy)) ?? [])).filter(isIts);
    return there.length === 0 || there.some(({ isHidden }) => !isHidden);
  };
}
