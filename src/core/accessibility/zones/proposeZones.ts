import type { PDFPage } from '../../pdf/pdflib';
import { detectLayout } from './detectLayout';
import { detectZones } from './detectZones';
import { pageLayoutRuns } from './pageLayoutRuns';
import type { ReadingZone } from './readingZone';
import { newZoneId } from './readingZones';

/** Zones for the whole text of a page. Its tables and lists are looked for if `withLayout` says so. */
export function proposeZones(page: PDFPage, withLayout: boolean): ReadingZone[] {
  const runs = pageLayoutRuns(page);
  const layout = withLayout ? detectLayout(runs).zones.map(zone => ({ ...zone, id: newZoneId() })) : [];
  return detectZones(runs, [], layout);
}
