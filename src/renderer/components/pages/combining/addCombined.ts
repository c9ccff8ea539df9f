// Files are combined into the document that is open.

import { type CombineGroup, combinedBookmarks } from '../../../../core/build/combinedBookmarks';
import { insertPages, type Pages } from '../../../../core/document/pageList';
import type { PageRef } from '../../../../core/document/pageRef';
import { chosenIndices, pagesInRange } from '../../../../core/pages/combining/fileRange';
import { noteStep } from '../../../activityNotes';
import { t } from '../../../i18n';
import type { DocumentSource } from '../../../pdf/opening/source';
import { nextTask } from '../../../pdf/workers/nextTask';
import { authorRights, isLocked } from '../../../state/document/protection';
import { bookmarksWith, loadBookmarks } from '../../../state/document/sourceLists';
import { lookAgain } from '../../../state/redaction/redactionTraces';
import { selectArrived } from '../../../state/selection';
import type { ActionWindow } from '../../../window/appWindow';
import { insertAdded } from '../../files/incoming/addFiles';
import { tellCreated } from '../../files/incoming/finishCreated';
import { noLongerLocked } from '../../files/incoming/takeable';
import { notOpened } from '../../files/opening/notOpened';
import type { ReadItem } from './combine';
import type { CombineChoice, CombinePlace } from './combineChoice';

interface Choice extends CombineChoice {
  place: Exclude<CombinePlace, 'new'>;
  /** The id of the page before or after which the others come. */
  beside: string | undefined;
}

/** In one step of undo, with the bookmarks. */
export async function addCombined(app: ActionWindow, read: readonly ReadItem[], choice: Choice, signal: AbortSignal) {
  if (app.get(authorRights).assemblyDenied)
    throw new Error(t('L’auteur de ce document interdit de réorganiser ses pages.'));
  const { place, bookmarks, keepExtension } = choice;
  try {
    const taken = await takePages(app, read, bookmarks);
    const added = taken.flatMap(({ pages }) => pages);
    const indexIn = (pages: Pages) => placeIn(pages, choice);
    const existing = bookmarks ? await loadBookmarks(app) : [];
    signal.throwIfAborted();

    noteStep(`insertion de ${added.length} page(s)`);
    // The window is drawn anew in the task of the change, which needs it for itself.
    await nextTask();
    signal.throwIfAborted();
    if (bookmarks) {
      const groups = taken.map(({ group }) => group);
      const outline =
        place === 'start'
          ? [...combinedBookmarks([], groups, keepExtension), ...existing]
          : combinedBookmarks(existing, groups, keepExtension);
      app.doc.updateBoth(({ pages, extras }) => ({
        pages: insertPages(pages, indexIn(pages), added),
        extras: { ...extras, outline },
      }));
    } else await insertAdded(app, added, indexIn);
    selectArrived(app, added);
    lookAgain(app);
    tellCreated(
      app,
      t('{length} page(s) de {length2} fichier(s) ajoutée(s){x}.', {
        length: added.length,
        length2: read.length,
        x: bookmarks ? t(', un signet par fichier') : '',
      }),
      app.get(isLocked) ? '' : noLongerLocked(read.map(({ file }) => file)),
    );
  } finally {
    app.doc.releaseUnused();
  }
}

function placeIn(pages: Pages, { place, beside }: Choice) {
  if (place === 'start') return 0;
  const at = pages.findIndex(({ id }) => id === beside);
  return place === 'end' || at < 0 ? pages.length : at + Number(place === 'after');
}

async function takePages(app: ActionWindow, read: readonly ReadItem[], withBookmarks: boolean) {
  const files = read.map(({ file }) => file);
  const take = (all: Pages, at: number) =>
    chosenIndices(read[at]?.range ?? '', all.length)?.flatMap(index => all[index] ?? []);
  const { pages } = await app.doc.load(files, { take }).catch(error => Promise.reject(notOpened(error, files)));
  const taken: { pages: PageRef[]; group: CombineGroup }[] = [];
  // A file may have no page at all.
  const sources = app.doc.sources().slice(-read.length);
  for (const [index, item] of read.entries()) {
    noteStep(`ajout du fichier ${index + 1}/${read.length}`);
    const source = sources[index] as DocumentSource;
    const { name, folder } = item;
    const chosen = pagesInRange(
      item,
      pages.filter(page => page.sourceId === source.id),
    );
    const children = withBookmarks ? await bookmarksWith(app, chosen) : [];
    taken.push({ pages: chosen, group: { name, folder, children, firstPageId: chosen[0]?.id ?? null } });
  }
  return taken;
}
