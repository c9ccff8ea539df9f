import { centerOf, isInRect, type Matrix, transformRect } from '../../geometry/geometry';
import { keepForZones, type RecognitionZone } from '../../ocr/recognitionZones';
import type { DocxPage } from './exportPage';
import { placeOfSegment } from './segments';
import { placeOfWord } from './words';

/** Zones of the page's own space, as they lie on the page that is read. */
export const zonesOnPage = (zones: readonly RecognitionZone[], matrix: Matrix) =>
  zones.map(zone => ({ ...zone, rect: transformRect(matrix, zone.rect) }));

/** The page as recognition zones leave it. Its pictures of "graphic" zones are still to be made. */
export function docxForZones(page: DocxPage, zones: readonly RecognitionZone[]): DocxPage {
  if (!zones.length) return page;
  const ignored = zones.filter(({ kind }) => kind === 'ignore');
  const keep = <Item extends Pick<RecognitionZone, 'rect'>>(items: readonly Item[]) =>
    items.filter(({ rect }) => !ignored.some(zone => isInRect(centerOf(rect), zone.rect)));
  const tables = zones.flatMap(({ kind, rect }) => (kind === 'table' ? [rect] : []));
  return {
    ...page,
    lines: page.lines.flatMap(line => {
      const segments = keepForZones(line.segments, zones, segment => placeOfSegment(line, segment));
      return segments.length ? [{ ...line, segments }] : [];
    }),
    ...(page.words && { words: keepForZones(page.words, zones, placeOfWord) }),
    images: keep(page.images),
    links: keep(page.links),
    shades: keep(page.shades),
    boxes: keep(page.boxes),
    ...(tables.length && { tables }),
  };
}
