// The parts of pages that the user has drawn: those to recognise, and those to read aloud. They go where their pages go.
import { compact } from '../../shared/compact';
import { copyReadingZone } from '../accessibility/zones/cellIds';
import type { DocumentExtras } from '../document/extras';
import type { Pages } from '../document/pageList';
import { invertMatrix, type Matrix, multiplyMatrices, type Rect, transformRect } from '../geometry/geometry';
import { displayTransform } from '../geometry/pageSize';
import { copyRecognitionZone } from '../ocr/recognitionZones';
import type { TurnedPage } from '../placed/placeOnSheet';

/** Both kinds, by page id. */
export type PageZones = Pick<DocumentExtras, 'recognitionZones' | 'readingZones'>;

type ByPage<Zone> = Readonly<Record<string, readonly Zone[]>>;

/** Settings with other zones on these pages. */
export function withZones<Extras extends PageZones>(
  extras: Extras,
  { recognitionZones, readingZones }: PageZones = {},
) {
  const joined = <Zone>(own: ByPage<Zone> | undefined, zones: ByPage<Zone> = {}) =>
    Object.keys(zones).length ? { ...own, ...zones } : own;
  const recognition = joined(extras.recognitionZones, recognitionZones);
  const reading = joined(extras.readingZones, readingZones);
  if (recognition === extras.recognitionZones && reading === extras.readingZones) return extras;
  return compact({ ...extras, recognitionZones: recognition, readingZones: reading });
}

/** The zones that copies of pages have like their models. */
export function zonesOfCopies(extras: DocumentExtras, models: Pages, copies: Pages): Required<PageZones> {
  const copied = <Zone>(zones: ByPage<Zone> = {}, copy: (zone: Zone) => Zone): ByPage<Zone> =>
    Object.fromEntries(
      copies.flatMap(({ id }, index) => {
        const own = zones[models[index]?.id ?? ''];
        return own ? [[id, own.map(copy)]] : [];
      }),
    );
  return {
    recognitionZones: copied(extras.recognitionZones, copyRecognitionZone),
    readingZones: copied(extras.readingZones, copyReadingZone),
  };
}

/** The zones of a page, as they lie on another one that shows the same. */
export function zonesOnSheet(extras: PageZones, pageId: string, from: TurnedPage, to: TurnedPage): PageZones {
  const [seen, shown] = [from, to].map(({ size, rotation }) => displayTransform(size, rotation, 1)) as [Matrix, Matrix];
  const move = multiplyMatrices(seen, invertMatrix(shown));
  const moved = <Zone extends { rect: Rect; parts?: readonly Rect[] }>(zones: ByPage<Zone> = {}): ByPage<Zone> => {
    const own = zones[pageId]?.map(zone => ({
      ...zone,
      rect: transformRect(move, zone.rect),
      ...(zone.parts && { parts: zone.parts.map(part => transformRect(move, part)) }),
    }));
    return own ? { [pageId]: own } : {};
  };
  return { recognitionZones: moved(extras.recognitionZones), readingZones: moved(extras.readingZones) };
}
