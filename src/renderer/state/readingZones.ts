import type { ReadingZone, ZoneType } from '../../core/accessibility/zones/readingZone';
import type { DocumentExtras } from '../../core/document/extras';
import { t } from '../i18n';
import type { AppWindow } from '../window/appWindow';
import { defineSlice, derive } from '../window/slices';
import { documentState } from './document/document';
import { mayModify } from './document/protection';
import type { Typing } from './typing/typing';

/** A text of a zone while it is typed. The document gets it once its field is left, as one step. */
interface ZoneText {
  pageId: string;
  zoneId: string;
  /** Which of its fields. */
  field: string;
  text: string;
  /** The zone with this text. */
  write(zone: ReadingZone): ReadingZone;
}

export const readingUi = defineSlice({
  /** Zones are traced on the pages. */
  drawing: false,
  /** The type of the next zone. */
  type: 'P' as ZoneType,
  typed: null as ZoneText | null,
});

type Zones = readonly ReadingZone[];
const NONE: Zones = [];

/** Of a page, in the order of reading. */
export const readingZonesOn = (pageId: string | undefined) => (document: { extras: DocumentExtras }) =>
  (pageId && document.extras.readingZones?.[pageId]) || NONE;

const withZones = (extras: DocumentExtras, pageId: string, zones: Zones): DocumentExtras => ({
  ...extras,
  readingZones: { ...extras.readingZones, [pageId]: zones },
});

/** One step of undo, unless the change gives the same zones back. False where the author of the file allows none. */
export function changeZones(app: AppWindow, pageId: string, change: (zones: Zones) => Zones) {
  const before = readingZonesOn(pageId)(app.get(documentState));
  const zones = change(before);
  if (zones === before) return true;
  if (!mayModify(app, t('Ordre de lecture'))) return false;
  app.doc.updateExtras(extras => withZones(extras, pageId, zones));
  return true;
}

const withZone = (zones: Zones, zoneId: string, change: (zone: ReadingZone) => ReadingZone) => {
  const at = zones.findIndex(({ id }) => id === zoneId);
  const before = zones[at];
  const zone = before && change(before);
  return zone && zone !== before ? zones.with(at, zone) : zones;
};

export const changeZone = (
  app: AppWindow,
  pageId: string,
  zoneId: string,
  change: (zone: ReadingZone) => ReadingZone,
) => changeZones(app, pageId, zones => withZone(zones, zoneId, change));

function withTyped(extras: DocumentExtras, typed: ZoneText | null) {
  if (!typed) return extras;
  const before = readingZonesOn(typed.pageId)({ extras });
  const zones = withZone(before, typed.zoneId, typed.write);
  return zones === before ? extras : withZones(extras, typed.pageId, zones);
}

export function finishZoneText(app: AppWindow) {
  const { typed } = app.get(readingUi);
  if (!typed) return;
  app.set(readingUi, { typed: null });
  changeZone(app, typed.pageId, typed.zoneId, typed.write);
}

export const zoneTyping: Typing = {
  extras: derive(
    ({ get }) => [get(readingUi).typed],
    typed => extras => withTyped(extras, typed),
  ),
  isUnsaved: derive(
    ({ get }) => [get(readingUi).typed, get(documentState).extras],
    (typed, extras) => withTyped(extras, typed) !== extras,
  ),
  finish: finishZoneText,
  drop: app => app.set(readingUi, { typed: null }),
};
