/*
 * Reduces the words of each reading to those that the recognition zones of its page let through.
 * If the page has become a picture, its zones are first converted to the sheet of that picture,
 * and gathered in `moved` if words are left. Pages without a reading are missing from the result,
 * and the readings passed in stay unchanged.
 */
import type { Pages } from '../../../core/document/pageList';
import type { PageRef } from '../../../core/document/pageRef';
import { centerOf } from '../../../core/geometry/geometry';
import { hasText, type PageReading } from '../../../core/ocr/pageReading';
import { keepForZones } from '../../../core/ocr/recognitionZones';
import { type PageZones, withZones, zonesOnSheet } from '../../../core/pages/pageZones';
import { sheetIn } from '../../pdf/opening/source';
import { documentState } from '../../state/document/document';
import type { AppWindow } from '../../window/appWindow';

type Readings = ReadonlyMap<string, PageReading>;

/**
 * What was read, without what the recognition zones of the pages leave out. `moved` has the zones of the pages that become
 * their pictures, as they lie on these.
 */
export function heedZones(app: AppWindow, pages: Pages, readings: Readings) {
  const { extras } = app.get(documentState);
  let moved: PageZones = {};
  const sheetOf = (page: PageRef) => sheetIn(app.doc.source(page.sourceId), page);
  const heeded = pages.flatMap((page): [string, PageReading][] => {
    const reading = readings.get(page.id);
    if (!reading) return [];
    const { picture } = reading;
    const [from, to] = [sheetOf(page), picture && sheetOf(picture.page)];
    // If either sheet is missing, this is `extras` itself; the comparison by identity below then
    // finds nothing to move.
    const present = from && to ? zonesOnSheet(extras, page.id, from, to) : extras;
    const zones = present.recognitionZones?.[page.id] ?? [];
    // The centre of its rectangle stands for a word, so one that crosses the edge of a zone is
    // kept or dropped whole.
    const words = keepForZones(reading.words, zones, ({ rect }) => centerOf(rect));
    if (picture && hasText({ words }) && present !== extras) moved = withZones(moved, present);
    return [[page.id, { ...reading, words }]];
  });
  return { readings: new Map(heeded) as Readings, moved };
}
