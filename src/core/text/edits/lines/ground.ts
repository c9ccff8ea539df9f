// White words are only seen on what is dark behind them, such as the coloured box of a leaflet.
import { fillOf } from '../../../content/fill';
import type { ContentOp } from '../../../content/operands';
import { seenOfPath } from '../../../content/paints';
import { PAINTING } from '../../../content/paths';
import type { Rgb } from '../../../geometry/color';
import type { Rect } from '../../../geometry/geometry';
import { followPaints } from '../../followPaints';
import type { PageText } from '../../pageText';

/** In all its parts, a colour that white paper hides is lighter than this. */
const PALE = 0.85;

export const isPale = (rgb: Rgb) => rgb.every(part => part > PALE);

const known = new WeakMap<PageText, readonly Rect[]>();

/** Around the areas that the page fills with a colour that isn't pale. */
export function darkAreas(text: PageText): readonly Rect[] {
  const areas = known.get(text) ?? readAreas(text);
  known.set(text, areas);
  return areas;
}

function readAreas(text: PageText): Rect[] {
  const areas: Rect[] = [];
  followPaints(text, ({ ops, caller }, op, _, path) => {
    if (!path?.isPainted || path.clips || !PAINTING.get((ops[op] as ContentOp).op)?.fill) return;
    const seen = seenOfPath(path);
    if (seen && !isPale(fillOf(path.paint.fill, caller !== undefined).rgb)) areas.push(seen);
  });
  return areas;
}
