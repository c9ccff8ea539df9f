/*
 * Holds the steps on zones that the list and other parts of the panel share, keeping the selection
 * in line with the zones. Zones are changed first and the selection after, so that no removed id
 * stays selected.
 */
import type { ReadingZone, TableGrid } from '../../../../core/accessibility/zones/readingZone';
import { zoneBounds } from '../../../../core/accessibility/zones/readingZones';
import { documentState } from '../../../state/document/document';
import { changeZones } from '../../../state/readingZones';
import { placedOn, selection, selectPlaced } from '../../../state/selection';
import { showRect } from '../../../state/viewer/showRect';
import type { AppWindow } from '../../../window/appWindow';

export function selectZone(app: AppWindow, pageId: string, zone: ReadingZone) {
  selectPlaced(app, 'readingZones', pageId, [zone.id]);
  const index = app.get(documentState).pages.findIndex(({ id }) => id === pageId);
  showRect(app, index, zoneBounds(zone));
}

export function removeZone(app: AppWindow, pageId: string, zoneId: string) {
  changeZones(app, pageId, zones => zones.filter(({ id }) => id !== zoneId));
  // The selection stays if it lies on other zones, so removing one row does not close the details
  // of another.
  if (placedOn('readingZones', pageId)(app.get(selection)).includes(zoneId))
    selectPlaced(app, 'readingZones', pageId, []);
}

export function removeAllZones(app: AppWindow, pageId: string) {
  // Leaves an empty list rather than no entry for the page.
  changeZones(app, pageId, () => []);
  selectPlaced(app, 'readingZones', pageId, []);
}

export const withTable =
  (change: (table: TableGrid) => TableGrid) =>
  (zone: ReadingZone): ReadingZone => {
    const table = zone.table && change(zone.table);
    // A zone without a table, or with an unchanged one, comes back as the same object.
    return table && table !== zone.table ? { ...zone, table } : zone;
  };
