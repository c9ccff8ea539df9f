// Which rules, fills and pictures of a page flow with its text, and what is their own of it.
import { centerOf, dot, isInRect, moveRect, type Point, type Rect, vectorBetween } from '../../geometry/geometry';
import type { TextBlock } from '../../text/lines/textBlocks';
import { type FlowingDrawing, textOf } from './drawnAround';
import { isAtFoot, isUnderHead } from './feet';
import type { FlowInputs } from './pageFlow';
import { BELOW_TEXT } from './placedDrawings';
import { type Extents, extentsAt } from './pushes';
import { endOfHeading } from './repeatedHeading';
import { downAt } from './standing';
import { type Rules, rulesOf } from './tableRows';
import { textOfRule } from './textOfRule';

/** Of the height of a page: a box without rows that is higher is a ground or a frame, whatever flows in it. */
const TALL = 0.5;

/**
 * Strictly higher than the limit: on a page 800 high, a box of 400 is not a ground yet. Rules
 * within BELOW_TEXT of its top or bottom count as its border, not as rows.
 */
const isGround = ({ perp: [low, high] }: Extents, { across }: Rules, tall: number) =>
  high - low > tall && !across.some(({ perp }) => perp[0] > low + BELOW_TEXT && perp[1] < high - BELOW_TEXT);

const NOWHERE: Point = [0, 0];

/** Those at the edges of the page stay there. */
export function flowingDrawings(
  { drawings = [], movedBefore = [], blocks, feet, heads, arrivingRows, geom }: FlowInputs,
  flowing: readonly TextBlock[],
) {
  // All places are measured in the direction in which the page is read, so that "above" and
  // "below" also hold on a turned page.
  const { rotation } = geom;
  const placesOf = (keys?: ReadonlySet<string>) =>
    blocks.flatMap(({ key, bbox }) => (keys?.has(key) ? extentsAt(bbox, rotation) : []));
  const footPlaces = placesOf(feet);
  // Without heads this is Infinity, so no drawing counts as standing above them.
  const head = Math.min(...placesOf(heads).map(({ perp }) => perp[0]));
  const texts = flowing.map(({ key, fontSize, bbox }) => ({ key, fontSize, ...extentsAt(bbox, rotation) }));
  const [bottom, top] = extentsAt(geom.view, rotation).perp;
  const tall = TALL * (top - bottom);
  const headings = blocks.filter(({ key }) => heads?.has(key));
  const overRows = blocks.filter(({ key }) => arrivingRows?.heading.has(key));
  return drawings.flatMap((drawing, index): FlowingDrawing[] => {
    const extents = extentsAt(drawing.rect, rotation);
    const text = textOf(drawing, flowing);
    const isAtEdge =
      isAtFoot(drawing.rect, footPlaces, geom) || extents.perp[1] > head || isUnderHead(extents, head, texts);
    // A drawing needs a text to go with. At an edge, it flows only if it has flowing text inside
    // it or is on one.
    if (!text || (isAtEdge && !text.inside.size && text.on === undefined)) return [];
    // Found by the rect as text, the same key under which withDrawings stores the move.
    const { by = NOWHERE, aside } = movedBefore.find(({ zone }) => String(zone) === String(drawing.rect)) ?? {};
    // The way down is what remains of the stored move once its aside is taken off: by [200, -30]
    // with aside [200, 10] leaves [0, -40], which is 40 down on an upright page.
    const pushedBefore = dot(vectorBetween(aside ?? NOWHERE, by), downAt(rotation, 1));
    // Rules and extents are taken where an aside has put the drawing, whereas the tests for texts
    // inside it use its rect as it stands in the page.
    const inColumn = (rect: Rect) => (aside ? moveRect(rect, aside) : rect);
    const rules = rulesOf(
      {
        shapes: drawing.shapes?.map(shape => ({ ...shape, rect: inColumn(shape.rect) })),
        edges: drawing.edges?.map(inColumn),
      },
      rotation,
    );
    const heading = headings.filter(({ bbox }) => isInRect(centerOf(bbox), drawing.rect));
    // Only a drawing with the centre of a head in it gets opensAt, and only if it holds other text
    // too.
    const own = heading.length ? blocks.filter(({ key }) => text.inside.has(key)) : [];
    const above = overRows.filter(({ key }) => text.inside.has(key));
    // The arriving heading's rows are kept apart from the rest inside, since the comers' low is
    // measured between the two.
    const below = above.length ? blocks.filter(block => text.inside.has(block.key) && !above.includes(block)) : [];
    const place = extentsAt(inColumn(drawing.rect), rotation);
    const along = textOfRule(drawing, text, texts, rotation);
    // A tall box without text inside is never marked as a ground.
    const isBehind = text.inside.size > 0 && isGround(place, rules, tall);
    // The key comes from the index in the whole list, so drawings that were left out don't shift
    // the keys of the others.
    return [
      {
        key: `drawing ${index}`,
        drawing,
        ...place,
        pushedBefore,
        ...(aside && { aside }),
        rules,
        ...text,
        ...(along && { goesWith: along }),
        ...(own.length && { opensAt: endOfHeading(heading, rules, own, rotation) }),
        ...(arrivingRows &&
          above.length && { comers: { low: endOfHeading(above, rules, below, rotation), by: arrivingRows.height } }),
        ...(isBehind && { isGround: true as const }),
      },
    ];
  });
}
