// The reading zone of which a tag was made.
import type { ReadingZone } from '../../../../core/accessibility/zones/readingZone';
import { zoneTypeLabel } from '../../../../core/accessibility/zones/readingZones';
import { t } from '../../../i18n';
import { documentState } from '../../../state/document/document';
import { readingZonesOn } from '../../../state/readingZones';
import type { AppWindow } from '../../../window/appWindow';

interface PlacedZone {
  zone: ReadingZone;
  pageId: string;
  /** Both from 1. */
  page: number;
  rank: number;
}

export function findZone(app: AppWindow, id: string): PlacedZone | undefined {
  const document = app.get(documentState);
  for (const [index, { id: pageId }] of document.pages.entries()) {
    const zones = readingZonesOn(pageId)(document);
    const at = zones.findIndex(zone => zone.id === id);
    const zone = zones[at];
    if (zone) return { zone, pageId, page: index + 1, rank: at + 1 };
  }
  return undefined;
}

export function zoneLabel(app: AppWindow, id: string): string | undefined {
  if (id.startsWith('auto-t')) return t('tableau reconnu d’après la mise en page');
  if (id.startsWith('auto-l')) return t('liste reconnue d’après la mise en page');
  const found = findZone(app, id);
  if (!found) return undefined;
  return t('zone {n} de la page {page} ({type})', {
    n: found.rank,
    page: found.page,
    type: zoneTypeLabel(found.zone.type),
  });
}
