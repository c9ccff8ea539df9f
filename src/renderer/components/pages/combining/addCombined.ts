// Files are combined into the document that is open.
import { insertPages, type Pages } from '../../../../core/document/pageList';
import type { PageRef } from '../../../../core/document/pageRef';
import { bookmarksFromOutlines } from '../../../../core/links/bookmarks';
import { outlineSteps } from '../../../../core/links/readOutline';
import { type CombineGroup, combinedBookmarks } from '../../../../core/pages/combining/combinedBookmarks';
import { chosenPages } from '../../../../core/pages/combining/fileRange';
import { withPauses } from '../../../../core/pdf/steps';
import { noteStep } from '../../../activityNotes';
import { t } from '../../../i18n';
import { createPauses } from '../../../pdf/drawing/inTurn';
import { nextTask } from '../../../pdf/nextTask';
import { type DocumentSource, editableDoc } from '../../../pdf/source';
import { authorRights } from '../../../state/protection';
import { selectPages } from '../../../state/selection';
import { loadBookmarks } from '../../../state/sourceLists';
import { setStatus } from '../../../state/status';
import type { ActionWindow } from '../../../window/appWindow';
import { notOpened } from '../../document/openDocuments';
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
    const existing = bookmarks ? await loadBookmarks(app) : [];
    signal.throwIfAborted();

    noteStep(`insertion de ${added.length} page(s)`);
    const groups = taken.map(({ group }) => group);
    const outline =
      place === 'start'
        ? [...combinedBookmarks([], groups, keepExtension), ...existing]
        : combinedBookmarks(existing, groups, keepExtension);
    // The window is drawn anew in the task of the change, which needs it for itself.
    await nextTask();
    signal.throwIfAborted();
    app.doc.updateBoth(({ pages, extras }) => ({
      pages: insertPages(pages, placeIn(pages, choice), added),
      extras: bookmarks ? { ...extras, outline } : extras,
    }));
    selectPages(app, added);
    setStatus(
      app,
      t('{length} page(s) de {length2} fichier(s) ajoutée(s){x}.', {
        length: added.length,
        length2: read.length,
        x: bookmarks ? t(', un signet par fichier') : '',
      }),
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
  const { pages } = await app.doc.load(files).catch(error => Promise.reject(notOpened(error, files)));
  const taken: { pages: PageRef[]; group: CombineGroup }[] = [];
  for (const [index, sourceId] of [...new Set(pages.map(page => page.sourceId))].entries()) {
    const item = read[index] as ReadItem;
    noteStep(`ajout du fichier ${index + 1}/${read.length}`);
    const source = app.doc.source(sourceId) as DocumentSource;
    const { name, folder } = item;
    if (source.damaged)
      throw new Error(t('« {name} » est endommagé : ses pages peuvent être lues, mais pas enregistrées.', { name }));
    const chosen = chosenPages(
      item,
      pages.filter(page => page.sourceId === sourceId),
    );
    const items = withBookmarks ? await withPauses(outlineSteps(await editableDoc(source)), createPauses()) : [];
    const children = bookmarksFromOutlines([{ sourceId, items }], chosen);
    taken.push({ pages: chosen, group: { name, folder, children, firstPageId: chosen[0]?.id ?? null } });
  }
  return taken;
}
