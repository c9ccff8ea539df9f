// Which rules, fills and pictures of a page flow with its text, and what is their own of it.
import { centerOf, dot, isInRect } from '../../geometry/geometry';
import type { TextBlock } from '../../text/lines/textBlocks';
import { type FlowingDrawing, textOf } from './drawnAround';
import { isAtFoot } from './feet';
import type { FlowInputs } from './pageFlow';
import { BELOW_TEXT } from './placedDrawings';
import { type Extents, extentsAt } from './pushes';
import { endOfHeading } from './repeatedHeading';
import { downAt } from './standing';
import { type Rules, rulesOf } from './tableRows';

/** Of the height of a page: a box without rows that is higher is a ground or a frame, whatever flows in it. */
const TALL = 0.5;

const isGround = ({ perp: [low, high] }: Extents, { across }: Rules, tall: number) =>
  high - low > tall && !across.some(({ perp }) => perp[0] > low + BELOW_TEXT && perp[1] < high - BELOW_TEXT);

/** Those at the edges of the page stay there. */
export function flowingDrawings(
  { drawings = [], movedBefore = [], blocks, feet, heads, geom }: FlowInputs,
  flowing: readonly TextBlock[],
) {
  const { rotation } = geom;
  const placesOf = (keys?: ReadonlySet<string>) =>
    blocks.flatMap(({ key, bbox }) => (keys?.has(key) ? extentsAt(bbox, rotation) : []));
  const footPlaces = placesOf(feet);
  const head = Math.min(...placesOf(heads).map(({ perp }) => perp[0]));
  const [bottom, top] = extentsAt(geom.view, rotation).perp;
  const tall = TALL * (top - bottom);
  const headings = blocks.filter(({ key }) => heads?.has(key));
  return drawings.flatMap((drawing, index): FlowingDrawing[] => {
    const extents = extentsAt(drawing.rect, rotation);
    const text = textOf(drawing, flowing);
    const isAtEdge = isAtFoot(drawing.rect, footPlaces, geom) || extents.perp[1] > head;
    if (!text || (isAtEdge && !text.inside.size && text.on === undefined)) return [];
    const by = movedBefore.find(({ zone }) => String(zone) === String(drawing.rect))?.by ?? [0, 0];
    const pushedBefore = dot(by, downAt(rotation, 1));
    const rules = rulesOf(drawing.shapes, rotation);
    const heading = headings.filter(({ bbox }) => isInRect(centerOf(bbox), drawing.rect));
    const own = heading.length ? blocks.filter(({ key }) => text.inside.has(key)) : [];
    const isBehind = text.inside.size > 0 && isGround(extents, rules, tall);
    return [
      {
        key: `drawing ${index}`,
        drawing,
        ...extents,
        pushedBefore,
        rules,
        ...text,
        ...(own.length && { opensAt: endOfHeading(heading, rules, own, rotation) }),
        ...(isBehind && { isGround: true as const }),
      },
    ];
  });
}
