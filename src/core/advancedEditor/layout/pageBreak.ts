// What a break in the middle of a page takes to the next one: all of its text and drawings below, as they are.
import { compact, unlessEmpty } from '../../../shared/compact';
import { translateObject } from '../../addedObjects/addedObject';
import { withoutOrigin } from '../../comments/copyComment';
import { annotationBounds } from '../../comments/shape/bounds';
import { translateAnnotation } from '../../comments/shape/changeShape';
import type { PageRef } from '../../document/pageRef';
import { centerOf, intersect, isInRect, moveRect, normalizeRect, type Point, type Rect } from '../../geometry/geometry';
import { blankEdit } from '../../pageObjects/objectEdit';
import type { PrintedDrawing } from '../../pageObjects/printedDrawings';
import { addZones, keepRedactions, zonesOf } from '../../redaction/zones';
import { editOf, makeEdit } from '../../text/edits/makeEdit';
import type { TextEdit } from '../../text/edits/textEdit';
import type { TextBlock } from '../../text/lines/textBlocks';
import { toPageRect } from './boxObjects';
import { isAtFoot } from './feet';
import type { FramedPage } from './pageJoint';
import type { PagePart } from './partsOfPage';
import { extentsAt } from './pushes';

/** A text or a drawing, where it stands now. */
interface Standing {
  rect: Rect;
  block?: TextBlock;
  drawing?: PrintedDrawing;
}

export interface PageBreak {
  /** What goes on on the next page. */
  texts: readonly TextBlock[];
  drawings: readonly PrintedDrawing[];
  /** Where its page loses the rules of a table that goes on there. */
  erased: readonly Rect[];
  parts: readonly PagePart[];
  /** Where all that goes stands on its page, and how far each part of that moves, in page space. */
  area: Rect;
  moves: readonly { area: Rect; by: Point }[];
}

interface Parting {
  block: TextBlock;
  /** Where the part of it will stand that goes on on the next page; nothing where it ends its page. */
  rest: Rect | undefined;
  /** Nothing of it stays: what stands on its line goes along. */
  isWhole: boolean;
  placeOf(item: TextBlock | PrintedDrawing): Rect;
}

/** In points: letters may reach a little into the line above. */
const EDGE = 1;
/** In points, between the heads of texts in one row. */
const ON_LINE = 3;

/** `placeOf` tells where something stands now. Nothing where nothing follows. */
export function breakPage(
  { blocks, drawings, frame, feet, geom }: FramedPage,
  { block, rest, isWhole, placeOf }: Parting,
): PageBreak | undefined {
  const extents = (rect: Rect) => extentsAt(rect, geom.rotation);
  const [ends, parted] = extents(placeOf(block)).perp;
  const items: Standing[] = [
    ...blocks.filter(({ flowText }) => flowText.trim()).map(block => ({ block, rect: placeOf(block) })),
    ...drawings.map(drawing => ({ drawing, rect: placeOf(drawing) })),
  ];
  const footPlaces = blocks.filter(({ key }) => feet.has(key)).map(({ bbox }) => extents(bbox));
  const isFoot = ({ block, drawing, rect }: Standing) =>
    block
      ? feet.has(block.key) || frame.texts.has(block.key)
      : !drawing || frame.drawings.has(drawing) || isAtFoot(rect, footPlaces, geom);
  const from = (item: Standing) => (isWhole && item.block ? parted + ON_LINE : parted - EDGE);
  const follows = (item: Standing) =>
    !isFoot(item) && (item.block?.key === block.key ? !!rest : extents(item.rect).perp[1] < from(item));
  const going = items.filter(follows);
  if (!going.length) return undefined;
  const places = going.map(({ rect }) => extents(rect).perp);
  const [low, high] = [Math.min(...places.map(([low]) => low)), Math.max(...places.map(([, high]) => high))];

  const view = extentsAt(geom.view, geom.rotation);
  const [width, top] = [view.along[1] - view.along[0], view.perp[1]];
  const band = (from: number, to: number) => toPageRect(geom, 0, top - from, width, Math.max(0, from - to));
  const upwards = (length: number): Point => {
    const [from, to] = [toPageRect(geom, 0, length, 0, 0), toPageRect(geom, 0, 0, 0, 0)];
    return [to[0] - from[0], to[1] - from[1]];
  };
  const area = band(high + EDGE, low - 2 * EDGE);
  const reaching = items.filter(item => !going.includes(item) && intersect(item.rect, area));
  // A table around the break has rows on both pages.
  const isParted = ({ drawing, rect }: Standing) =>
    !!drawing && going.some(({ block, rect: text }) => block && isInRect(centerOf(text), rect));
  const staying = reaching.filter(item => !isParted(item)).map(({ rect }) => rect);
  const erased = reaching.filter(isParted).flatMap(({ drawing, rect }) => {
    const below = intersect(rect, area);
    return drawing && below ? [moveRect(below, [drawing.rect[0] - rect[0], drawing.rect[1] - rect[1]])] : [];
  });
  const up = top - high - frame.nextTop;
  // What is below a text that has lost its beginning comes up, unless something stands beside both.
  const shorter = rest ? extents(rest).perp[0] - ends : 0;
  const isApart = shorter > EDGE && places.every(([low, high]) => low > ends - EDGE || high < ends + EDGE);
  const moves =
    isApart && low < ends - EDGE
      ? [
          { area: band(high + EDGE, ends - EDGE / 2), by: upwards(up) },
          { area: band(ends - EDGE / 2, low - 2 * EDGE), by: upwards(up + shorter) },
        ]
      : [{ area, by: upwards(up) }];
  return {
    texts: going.flatMap(({ block }) => block ?? []),
    drawings: going.flatMap(({ drawing }) => drawing ?? []),
    erased,
    parts: [
      { without: frame.inside },
      ...moves.map(moved => ({
        without: [
          band(top, high + EDGE / 2),
          band(low - EDGE, view.perp[0]),
          ...staying,
          ...moves.filter(other => other !== moved).map(({ area }) => area),
        ],
        moved,
      })),
    ],
    area,
    moves,
  };
}

/** A page as its record has it, and as its text has made room. */
export interface BreakingPage {
  page: PageRef;
  stands: PageRef;
}

/** The page up to the break. `cut` is what stays of the text that is parted. */
export function beforeBreak(
  { page, stands }: BreakingPage,
  { texts, drawings, erased, area }: PageBreak,
  cut: TextEdit,
): PageRef {
  const gone = texts
    .filter(({ key }) => key !== cut.id)
    .map(block => makeEdit(block, editOf(page, block), { text: '', style: undefined, charStyles: undefined }));
  const changed = new Set([cut.id, ...gone.map(({ id }) => id)]);
  const images = new Set(drawings.flatMap(({ images }) => images.map(({ key }) => key)));
  const rules = new Set(drawings.map(({ rect }) => String(rect)));
  const going = new Set(
    [
      ...stands.annotations.filter(comment => isIn(annotationBounds(comment), area)),
      ...stands.objects.filter(({ rect }) => isIn(rect, area)),
    ].map(({ id }) => id),
  );
  const { movedRules = [], erasedZones = [], ...rest } = page;
  const left: PageRef = compact({
    ...rest,
    textEdits: [...page.textEdits.filter(({ id }) => !changed.has(id)), cut, ...gone],
    objectEdits: [
      ...page.objectEdits.filter(({ id }) => !images.has(id)),
      ...[...images].map(id => ({ ...blankEdit(id), deleted: true })),
    ],
    movedRules: unlessEmpty(movedRules.filter(({ zone }) => !rules.has(String(zone)))),
    erasedZones: unlessEmpty([...erasedZones, ...drawings.map(({ rect }) => rect), ...erased]),
    annotations: page.annotations.filter(({ id }) => !going.has(id)),
    objects: page.objects.filter(({ id }) => !going.has(id)),
  });
  const [result = left] = keepRedactions([left], (_, index) => !isIn(stands.redactions[index] as Rect, area));
  return result;
}

const isIn = (bounds: Rect, area: Rect) => isInRect(centerOf(normalizeRect(...bounds)), area);

/** How far something moves that lies there; nothing where it stays. */
export const moveIn = ({ moves }: Pick<PageBreak, 'moves'>, bounds: Rect): Point | undefined =>
  moves.find(({ area }) => isIn(bounds, area))?.by;

/** The new page with what lay on the text that it has taken over. `parted` is where the text stands that goes on there. */
export function afterBreak(page: PageRef, stands: PageRef, broken: PageBreak, parted: Rect | undefined): PageRef {
  const whole: PageRef = {
    ...page,
    annotations: stands.annotations.flatMap(comment => {
      const by = moveIn(broken, annotationBounds(comment));
      return by ? withoutOrigin(translateAnnotation(comment, ...by)) : [];
    }),
    objects: stands.objects.flatMap(object => {
      const by = moveIn(broken, object.rect);
      return by ? translateObject(object, ...by) : [];
    }),
  };
  // The words of a parted text stand elsewhere in their lines: a mark on one hides them all.
  const zones = zonesOf(stands).flatMap(zone =>
    broken.moves.flatMap(({ area, by }) => {
      const rect = normalizeRect(...zone.rect);
      const isParted = parted && intersect(rect, parted) && intersect(parted, area);
      const covered = isParted ? parted : intersect(rect, area);
      return covered ? { ...zone, rect: moveRect(covered, by) } : [];
    }),
  );
  return addZones([whole], page.id, zones)[0] ?? whole;
}
