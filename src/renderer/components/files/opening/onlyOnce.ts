import type { DocumentToOpen, FileToClaim } from '../../../../bridge/documents';
import { compact } from '../../../../shared/compact';
import type { AppWindow } from '../../../window/appWindow';

/** Nothing for a copy of unsaved changes, which opens in any case, nor for several files that make a new document. */
export const fileOf = ([file, second]: DocumentToOpen): FileToClaim | undefined =>
  file?.location && !second && file.recovery === undefined
    ? compact({ path: file.location, startPage: file.startPage, print: file.print })
    : undefined;

/**
 * Hands `open` what no tab has open or is opening; the tabs of the others come forward. Its files count as open until it
 * is done: by then a tab has each of them.
 */
export async function onlyOnce<Item>(
  app: AppWindow,
  items: readonly Item[],
  fileOf: (item: Item) => FileToClaim | undefined,
  open: (items: Item[]) => Promise<void>,
) {
  const { claimFiles, releaseFiles } = app.platform;
  const files = items.map(fileOf);
  const toClaim = files.filter(file => file !== undefined);
  const answers = toClaim.length ? await claimFiles(toClaim) : [];
  const claimed = toClaim.filter((_file, index) => answers[index]);
  try {
    await open(
      items.filter((_item, index) => {
        const file = files[index];
        return !file || claimed.includes(file);
      }),
    );
  } finally {
    if (claimed.length) releaseFiles(claimed.map(({ path }) => path));
  }
}
