import { readOwnLayer } from '../addedObjects/file/readOwnLayer';
import { picturesBeside, type TakenLayer } from '../addedObjects/takenLayer';
import { isDrawnAnew } from '../decorations/isDrawnAnew';
import { SETTINGS_KEY } from '../decorations/settingsInFile';
import { createBinaries } from '../document/binaries';
import type { PageRef } from '../document/pageRef';
import { entryAt } from '../pdf/objects';
import { hasOwnLayer } from '../redaction/ownLayer';
import type { BuildOptions } from './build';
import type { OpenedFiles } from './openSources';

/**
 * The window reads what the editor has added to a page some time after it was opened. Where headers and watermarks are
 * drawn anew, a build can't wait for that.
 */
export async function withOwnLayers(
  docs: OpenedFiles,
  records: readonly PageRef[],
  { extras, binaries: given = new Map() }: Pick<BuildOptions, 'extras' | 'binaries'>,
): Promise<{ records: readonly PageRef[]; binaries: NonNullable<BuildOptions['binaries']> }> {
  const drawsAnew = !!(extras?.headerFooter || extras?.watermark || extras?.decorationsFrom);
  const binaries = createBinaries();
  const layers = new Map<unknown, TakenLayer | undefined>();
  const read: PageRef[] = [];
  for (const record of records) {
    const doc = docs.get(record.sourceId);
    const page = doc?.getPages()[record.pageIndex];
    const isWanted =
      !record.takenLayer && page && (drawsAnew || entryAt(doc.catalog, SETTINGS_KEY)) && hasOwnLayer(page);
    if (isWanted && !layers.has(page)) layers.set(page, await readOwnLayer(page, binaries).catch(() => undefined));
    const takenLayer = isWanted ? layers.get(page) : undefined;
    const isTaken = takenLayer && isDrawnAnew(takenLayer, record.sourceId, extras);
    read.push(isTaken ? { ...record, takenLayer, objects: [...takenLayer.objects, ...record.objects] } : record);
  }
  // Old copies hold their pictures themselves: no file has them as images.
  const held = picturesBeside(read).flatMap(id => {
    const bytes = binaries.get(id);
    return bytes ? [[id, bytes] as const] : [];
  });
  return { records: read, binaries: new Map([...given, ...held]) };
}
