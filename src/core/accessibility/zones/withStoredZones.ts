import type { DocumentExtras } from '../../document/extras';
import type { Pages } from '../../document/pageList';
import { copyReadingZone } from './cellIds';
import type { StoredZones } from './storedZones';

/** Pages that have just come into a document bring the zones that their files have stored. */
export function withStoredZones<Document extends { pages: Pages; extras: DocumentExtras }>(
  document: Document,
  storedIn: (sourceId: string) => StoredZones | undefined,
): Document {
  const { pages, extras } = document;
  const coming = pages.flatMap(({ id, sourceId, pageIndex }) => {
    const zones = extras.readingZones?.[id] ? undefined : storedIn(sourceId)?.get(pageIndex);
    return zones ? [[id, zones] as const] : [];
  });
  if (coming.length === 0) return document;

  const readingZones = { ...extras.readingZones };
  const known = new Set(Object.values(readingZones).flatMap(zones => zones.map(zone => zone.id)));
  for (const [pageId, zones] of coming) {
    // The same file may come twice.
    readingZones[pageId] = zones.map(zone => (known.has(zone.id) ? copyReadingZone(zone) : zone));
    for (const { id } of zones) known.add(id);
  }
  return { ...document, extras: { ...extras, readingZones } };
}
