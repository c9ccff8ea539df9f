import { groupBy } from '../../../shared/groupBy';
import type { AddedText } from '../../addedObjects/addedObject';
import { normalizeUrl } from '../../document/addresses';
import { changePage, type Pages } from '../../document/pageList';
import type { PageRef } from '../../document/pageRef';
import { displaySize, type PageSize, totalRotation } from '../../geometry/pageSize';
import { DEFAULT_LINK_STYLE, type NewLink } from '../../links/newLink';
import { loadedFontFace } from '../../systemFonts/systemFonts';
import { type AdvancedExtras, type ExtraBox, hasExtras } from '../additions/advancedExtras';
import { bandText, type PageBands, pageBands } from '../additions/sections';
import { boxObjects, type PageGeom, textStyle, toPageRect } from './boxObjects';
import { commentsInRows, withRowsOnPages, zonesInRows } from './onRows';
import { steadyPage } from './steadyPage';

/** From the edge of the page, in points. */
const BAND_MARGIN = 20;

/**
 * The pages with all that the advanced editor has added to them, as they are shown and saved. What concerns nothing of it
 * stays the same record.
 */
export function withBoxes(
  pages: Pages,
  extras: AdvancedExtras,
  sizeOf: (page: PageRef) => PageSize | undefined,
): Pages {
  if (!hasExtras(extras)) return pages;
  const bands = pageBands(
    extras,
    pages.map(({ id }) => id),
  );
  const boxes = groupBy(extras.boxes, ({ page }) => page);
  const laid = withRowsOnPages(pages, extras.boxes).map((page, index) => {
    const size = sizeOf(page);
    const own = boxes.get(page.id) ?? [];
    const band = bands[index];
    if (!size || (!own.length && !band?.bands)) return page;
    const of = [size, band?.bands, band?.page, band?.pages, ...own, ...own.flatMap(facesOf)];
    return steadyPage(page, of, () => laidOut(page, own, band, size));
  });
  return laid.some((page, index) => page !== pages[index]) ? laid : pages;
}

/** Once they are loaded, its lines may break elsewhere. */
function facesOf(box: ExtraBox) {
  const texts = box.kind === 'text' ? [{ style: textStyle(box), spans: box.spans }] : looksIn(box);
  const styles = texts.flatMap(({ style, spans = [] }) => [style, ...spans.map(span => ({ ...style, ...span.style }))]);
  return styles.map(({ family, bold, italic }) => loadedFontFace(family, bold, italic));
}

const looksIn = (box: ExtraBox) =>
  (box.kind === 'table' ? (box.looks ?? []) : [])
    .flat()
    .flatMap(({ style, spans }) => (style?.family || spans ? { style: { ...textStyle({}), ...style }, spans } : []));

/** What a box has become on its page. */
export const isPartOf = ({ id }: Pick<ExtraBox, 'id'>, object: { id: string }) =>
  object.id === id || object.id.startsWith(`${id}-`);

/** Pages that are laid out already, with another state of one box. */
export function withBox(pages: Pages, box: ExtraBox, sizeOf: (page: PageRef) => PageSize | undefined): Pages {
  return changePage(pages, box.page, page => {
    const size = sizeOf(page);
    if (!size) return undefined;
    const at = page.objects.findIndex(object => isPartOf(box, object));
    const others = page.objects.filter(object => !isPartOf(box, object));
    const parts = boxObjects(box, { view: size.view, rotation: totalRotation(size, page.rotation) });
    return { objects: others.toSpliced(at < 0 ? others.length : at, 0, ...parts) };
  });
}

function laidOut(page: PageRef, own: readonly ExtraBox[], band: PageBands | undefined, size: PageSize): PageRef {
  const geom = { view: size.view, rotation: totalRotation(size, page.rotation) };
  const shown = displaySize(size, page.rotation);
  const objects = [...own.flatMap(box => boxObjects(box, geom)), ...bandObjects(page.id, band, geom, shown)];
  const links = own.flatMap(box => linkOf(box, geom) ?? []);
  if (!objects.length && !links.length) return page;
  return {
    ...zonesInRows(page, own, geom),
    annotations: commentsInRows(page, own, geom),
    ...(objects.length > 0 && { objects: [...page.objects, ...objects] }),
    ...(links.length > 0 && { newLinks: [...page.newLinks, ...links] }),
  };
}

function bandObjects(
  pageId: string,
  band: PageBands | undefined,
  geom: PageGeom,
  { width, height }: { width: number; height: number },
): AddedText[] {
  if (!band?.bands) return [];
  const { header, footer, size } = band.bands;
  const line = size * 1.2 + 4;
  return [
    { name: 'header', template: header, top: BAND_MARGIN },
    { name: 'footer', template: footer, top: height - BAND_MARGIN - line },
  ].flatMap(({ name, template, top }): AddedText[] => {
    const text = bandText(template, band.page, band.pages);
    const rect = toPageRect(geom, BAND_MARGIN, top, width - 2 * BAND_MARGIN, line);
    const style = textStyle({ size, align: 'center' });
    const { rotation } = geom;
    return text.trim() ? [{ kind: 'text', id: `ae-${name}-${pageId}`, rect, rotation, text, style }] : [];
  });
}

function linkOf({ id, x, y, width, height, link }: ExtraBox, geom: PageGeom): NewLink | undefined {
  const url = link && normalizeUrl(link);
  if (!url) return undefined;
  const rect = toPageRect(geom, x, y, width, height);
  return { id: `l-${id}`, rect, target: { kind: 'url', url }, style: DEFAULT_LINK_STYLE };
}
