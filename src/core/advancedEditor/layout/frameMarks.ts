// What is marked for redaction in a header or footer is so on each page that repeats it.
import type { Pages } from '../../document/pageList';
import type { PageRef } from '../../document/pageRef';
import { isWithin } from '../../geometry/boxes';
import { inflate, intersect, normalizeRect, type Rect } from '../../geometry/geometry';
import { addZones, type Zone, zonesOf } from '../../redaction/zones';
import type { TextBlock } from '../../text/lines/textBlocks';
import { LEAST_COVERED } from './marksAlong';

type PageOfFile = Pick<PageRef, 'sourceId' | 'pageIndex'>;

export interface RepeatedFrame {
  /** What is printed on the added page. */
  blocks: readonly TextBlock[];
  /** The page from which it has that, but for what lies in the zones `inside`. */
  model: PageOfFile;
  inside: readonly Rect[];
  /** By the keys of its blocks, the same text on another page. */
  origins?: ReadonlyMap<string, { page: PageOfFile; block: TextBlock }>;
}

/** The added page with the marks that lie on the same header and footer elsewhere in the document. */
export function withFrameMarks(added: PageRef, { blocks, model, inside, origins }: RepeatedFrame, pages: Pages) {
  const zonesOn = ({ sourceId, pageIndex }: PageOfFile) =>
    pages
      .filter(page => page.sourceId === sourceId && page.pageIndex === pageIndex)
      .flatMap(zonesOf)
      .filter(({ onlyComments }) => !onlyComments)
      .map(zone => ({ ...zone, rect: normalizeRect(...zone.rect) }));
  const ofModel = zonesOn(model).flatMap(zone =>
    inside
      .reduce<Rect[]>((parts, area) => parts.flatMap(part => partsBeside(part, area)), [zone.rect])
      .map(rect => ({ ...zone, rect })),
  );
  const ofTexts = blocks.flatMap(({ key, bbox }) => {
    const origin = origins?.get(key);
    if (!origin) return [];
    const [x, y] = [bbox[0] - origin.block.bbox[0], bbox[1] - origin.block.bbox[1]];
    return zonesOn(origin.page).flatMap((zone): Zone[] => {
      const rect = intersect(zone.rect, inflate(origin.block.bbox, LEAST_COVERED));
      const isOn = rect && intersect(rect, origin.block.bbox);
      return isOn ? [{ ...zone, rect: [rect[0] + x, rect[1] + y, rect[2] + x, rect[3] + y] }] : [];
    });
  });
  const marks: Zone[] = [];
  // Both have been cut at the edge of their header or footer.
  const isHidden = ([x1, y1, x2, y2]: Rect) =>
    marks.some(({ rect: [left, bottom, right, top] }) =>
      isWithin([x1, y1, x2, y2], [left - 0.5, bottom - 2 * LEAST_COVERED, right + 0.5, top + 2 * LEAST_COVERED]),
    );
  for (const zone of [...ofModel, ...ofTexts]) if (!isHidden(zone.rect)) marks.push(zone);
  return addZones([added], added.id, marks)[0] ?? added;
}

/** What a box has above, below and beside an area. A sliver hides nothing. */
function partsBeside([x1, y1, x2, y2]: Rect, [left, bottom, right, top]: Rect): Rect[] {
  const [low, high] = [Math.max(y1, Math.min(y2, bottom)), Math.min(y2, Math.max(y1, top))];
  if (!intersect([x1, y1, x2, y2], [left, bottom, right, top])) return [[x1, y1, x2, y2]];
  const parts: Rect[] = [
    [x1, y1, x2, low],
    [x1, high, x2, y2],
    [x1, low, Math.min(x2, left), high],
    [Math.max(x1, right), low, x2, high],
  ];
  return parts.filter(part => part[2] - part[0] > LEAST_COVERED && part[3] - part[1] > LEAST_COVERED);
}
