import { areaOf } from '../../geometry/geometry';
import type { TextBlock } from '../../text/lines/textBlocks';
import type { PageGeom } from './boxObjects';
import { type Extents, extentsAt } from './pushes';

/** Of the height of a page: so far up reaches its foot. */
const FOOT = 0.14;
/** The same text stands on other pages at this height, in points. */
const SAME_HEIGHT = 3;
const PAGE_NUMBER = /^\W*(?:(?:page|seite|página|p\.)\s*)?\d+(?:\s*(?:\/|sur|of|von|de)\s*\d+)?\W*$/i;

const plain = (text: string) => text.replace(/\d+/g, '#').trim();

/**
 * The paragraphs that belong to the foot of a page, by their keys: page numbers, and what the pages beside it have there
 * too. They keep their place, whatever is written above.
 */
export function feetOf(
  blocks: readonly TextBlock[],
  { view, rotation }: PageGeom,
  beside: readonly (readonly TextBlock[])[],
): ReadonlySet<string> {
  const [bottom, top] = extentsAt(view, rotation).perp;
  const placeOf = ({ bbox }: TextBlock): Extents => extentsAt(bbox, rotation);
  const recurs = (block: TextBlock) =>
    beside.some(others =>
      others.some(
        other =>
          plain(other.flowText) === plain(block.flowText) &&
          Math.abs(placeOf(other).perp[0] - placeOf(block).perp[0]) < SAME_HEIGHT,
      ),
    );
  return new Set(
    blocks.flatMap(block => {
      const isLow = placeOf(block).perp[1] < bottom + FOOT * (top - bottom);
      return isLow && areaOf(block.bbox) > 0 && (PAGE_NUMBER.test(block.flowText) || recurs(block)) ? block.key : [];
    }),
  );
}
