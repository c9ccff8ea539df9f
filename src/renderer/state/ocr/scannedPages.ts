import { type PageRef, placeOf } from '../../../core/document/pageRef';
import { shareInside } from '../../../core/geometry/geometry';
import type { TextBlock } from '../../../core/text/lines/textBlocks';
import { isScanEdit } from '../../../core/text/scans/erasedAreas';
import { type ScanBlock, scanBlock } from '../../../core/text/scans/scanBlock';
import type { AppWindow } from '../../window/appWindow';
import { defineSlice } from '../../window/slices';

type Reading = { blocks: readonly ScanBlock[] } | { stop(): void };

/**
 * What has been read on pictures of pages, to be corrected there: once for each page of a file, and again when it has been
 * turned. The file that a redaction has made shows less, and so does one without a text that was deleted.
 */
export const scannedPages = defineSlice({ readings: new Map() as ReadonlyMap<string, Reading> });

/** A page that lies on its side or upside down is read wrong. */
const asItLies = (page: PageRef) => `${placeOf(page)} ${page.rotation}`;

export const readingOf = ({ readings }: { readings: ReadonlyMap<string, Reading> }, page: PageRef) =>
  readings.get(asItLies(page));

export function keepReading(app: AppWindow, page: PageRef, reading: Reading | undefined) {
  const readings = new Map(app.get(scannedPages).readings);
  if (reading) readings.set(asItLies(page), reading);
  else readings.delete(asItLies(page));
  app.set(scannedPages, { readings });
}

/** The document has gone, or something in it for good. */
export function forgetReadings(app: AppWindow) {
  for (const reading of app.get(scannedPages).readings.values()) if ('stop' in reading) reading.stop();
  app.set(scannedPages, { readings: new Map() });
}

/**
 * The paragraphs of the page's picture that are shown: those that have been corrected, also on a copy of the page, and all
 * others but for those that are letters by now, such as a correction that has been saved.
 */
export function scannedBlocks(
  { textEdits }: PageRef,
  reading: Reading | undefined,
  real: readonly TextBlock[],
): ScanBlock[] {
  const corrected = textEdits.filter(isScanEdit).map(({ id, original, scan }) => scanBlock(id, original, scan));
  const taken = [...real, ...corrected.map(({ block }) => block)];
  const read = reading && 'blocks' in reading ? reading.blocks : [];
  const isFree = ({ key, bbox }: TextBlock) =>
    !taken.some(other => other.key === key || shareInside(bbox, other.bbox) > 0.5);
  return [...corrected, ...read.filter(({ block }) => isFree(block))];
}
