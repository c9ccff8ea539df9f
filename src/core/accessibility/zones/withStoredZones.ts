import type { DocumentExtras } from '../../document/extras';
import type { Pages } from '../../document/pageList';
import type { StoredZones } from './storedZones';

/** Pages that have just come into a document bring the zones that their files have stored. */
export function withStoredZones<Document extends { pages: Pages; extras: DocumentExtras }>(
  document: Document,
  storedIn: (sourceId: string) => StoredZones | undefined,
): Document {
  const { pages, extras } = document;
  const coming = pages.flatMap(({ id, sourceId, pageIndex }) => {
    const zones = extras.readingZones?.[id] ? undefined : storedIn(sourceId)?.get(pageIndex);
    return zones ? [[id, zones]] : [];
  });
  if (coming.length === 0) return document;
  return {
    ...document,
    extras: { ...extras, readingZones: { ...extras.readingZones, ...Object.fromEntries(coming) } },
  };
}
