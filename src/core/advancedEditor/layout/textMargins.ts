import { clamp } from '../../../shared/clamp';
import type { TextBlock } from '../../text/lines/textBlocks';
import type { PageGeom } from './boxObjects';
import type { Margins } from './continuation';
import { extentsAt } from './pushes';

/** In points. Of a page without text. */
const USUAL: Margins = { top: 72, bottom: 36 };

/** Between the text of a page and its edges, as it is seen. */
export function textMargins(blocks: readonly TextBlock[], { view, rotation }: PageGeom): Margins {
  if (!blocks.length) return USUAL;
  const [low, high] = extentsAt(view, rotation).perp;
  const places = blocks.map(({ bbox }) => extentsAt(bbox, rotation).perp);
  const [lowest, highest] = [Math.min(...places.map(([from]) => from)), Math.max(...places.map(([, to]) => to))];
  return { top: clamp(high - highest, 18, 108), bottom: clamp(lowest - low, 10, 36) };
}
