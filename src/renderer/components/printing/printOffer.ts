import type { Rect } from '../../../core/geometry/geometry';
import { displaySize, pageSize } from '../../../core/geometry/pageSize';
import type { PageOffer } from '../../../core/pages/pageChoice';
import type { PrintArea } from '../../../core/printing/printLayout';
import { sizeIn, unitIn } from '../../pdf/opening/source';
import { baseName, documentState, sourceLookup } from '../../state/document/document';
import { authorRights } from '../../state/document/protection';
import { printUi } from '../../state/printing';
import { pagesChosen, selection } from '../../state/selection';
import { viewPosition } from '../../state/viewer/viewer';
import { derive } from '../../window/slices';

/** What there is to print. */
export interface PrintOffer extends PageOffer {
  title: string;
  /** The visible part of the current page. */
  view: Rect | null;
  /** In page space. */
  zone: { page: number; rect: Rect } | null;
  isZoneNew: boolean;
  hasFields: boolean;
  /** The author of the document allows no better. */
  lowResolution: boolean;
}

export const printOffer = derive(
  ({ get }) => [
    get(documentState).pages,
    get(documentState).sources,
    pagesChosen(get(selection)),
    get(viewPosition).current,
    get(printUi),
    get(authorRights).lowResolution,
    get(baseName),
  ],
  (pages, sources, chosen, current, { view, zone, isZoneNew }, lowResolution, title): PrintOffer => {
    const zonePage = pages.findIndex(({ id }) => id === zone?.pageId) + 1;
    return {
      title,
      pageCount: pages.length,
      current: current + 1,
      selected: pages.flatMap(({ id }, index) => (chosen.has(id) ? index + 1 : [])),
      view,
      zone: zone && zonePage ? { page: zonePage, rect: zone.rect } : null,
      isZoneNew,
      hasFields: sources.some(({ fieldCount }) => fieldCount > 0) || pages.some(({ fields }) => fields.length > 0),
      lowResolution,
    };
  },
);

const A4 = pageSize([0, 0, 595, 842]);

/** Gives the size of a page or of its part that is printed, in points. */
export const sizeOfPage = derive(
  ({ get }) => [get(documentState).pages, get(sourceLookup)],
  (pages, sourceOf) =>
    (number: number, area?: PrintArea): readonly [width: number, height: number] | undefined => {
      const page = pages[number - 1];
      if (!page) return undefined;
      const source = sourceOf(page.sourceId);
      const unit = unitIn(source, page);
      const whole = displaySize(sizeIn(source, page) ?? A4, page.rotation);
      const [left, bottom, right, top] = area?.rect ?? [0, 0, 1, 1];
      const { width, height } = area?.kind === 'rect' ? { width: 1, height: 1 } : whole;
      return [(right - left) * width * unit, (top - bottom) * height * unit];
    },
);
