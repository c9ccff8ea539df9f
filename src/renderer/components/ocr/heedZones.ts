import { centerOf } from '../../../core/document/geometry';
import type { Pages } from '../../../core/document/pageList';
import type { PageRef } from '../../../core/document/pageRef';
import { hasText, type PageReading } from '../../../core/ocr/pageReading';
import { keepForZones, type RecognitionZone, zonesOnSheet } from '../../../core/ocr/recognitionZones';
import { sheetIn } from '../../pdf/opening/source';
import { documentState } from '../../state/document/document';
import type { AppWindow } from '../../window/appWindow';

type Readings = ReadonlyMap<string, PageReading>;

/**
 * What was read, without what the recognition zones of the pages leave out. `moved` has the zones of the pages that become
 * their pictures, as they lie on these.
 */
export function heedZones(app: AppWindow, pages: Pages, readings: Readings) {
  const { recognitionZones = {} } = app.get(documentState).extras;
  const moved: Record<string, readonly RecognitionZone[]> = {};
  const sheetOf = (page: PageRef) => sheetIn(app.doc.source(page.sourceId), page);
  const heeded = pages.flatMap((page): [string, PageReading][] => {
    const [reading, zones = []] = [readings.get(page.id), recognitionZones[page.id]];
    if (!reading) return [];
    const { picture } = reading;
    const [from, to] = [sheetOf(page), picture && sheetOf(picture.page)];
    const present = from && to ? zonesOnSheet(zones, from, to) : zones;
    const words = keepForZones(reading.words, present, ({ rect }) => centerOf(rect));
    if (picture && hasText({ words }) && zones.length > 0) moved[page.id] = present;
    return [[page.id, { ...reading, words }]];
  });
  return { readings: new Map(heeded) as Readings, moved };
}
