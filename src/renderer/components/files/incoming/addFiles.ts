// Pages of other files come into the document. Those files' settings don't come with them.
import { insertionIndexAfterSelection, insertPages, type Pages } from '../../../../core/document/pageList';
import { type PageZones, withZones } from '../../../../core/pages/pageZones';
import { t } from '../../../i18n';
import type { DocumentFile } from '../../../pdf/opening/source';
import { documentState } from '../../../state/document/document';
import type { LoadChoices } from '../../../state/document/documentOpening';
import { isLocked } from '../../../state/document/protection';
import { bookmarksWith } from '../../../state/document/sourceLists';
import { lookAgain } from '../../../state/redaction/redactionTraces';
import { selection, selectPages } from '../../../state/selection';
import type { AppWindow } from '../../../window/appWindow';
import { notOpened } from '../opening/notOpened';
import { tellCreated } from './finishCreated';
import { noLongerLocked, takeableFiles } from './takeable';
import { takesSaved } from './takesSaved';

/** Of those that may be taken, opened beside the document. Nothing when there is none: the user knows why. */
export async function pagesOf(app: AppWindow, files: readonly DocumentFile[], choices?: LoadChoices) {
  const taken = (await takesSaved(app, files)) ? await takeableFiles(app, files) : [];
  if (taken.length === 0) return undefined;
  try {
    lookAgain(app);
    return {
      pages: (await app.doc.load(taken, choices)).pages,
      join: taken.map(({ name }) => name).join(', '),
      unlocked: app.get(isLocked) ? '' : noLongerLocked(taken),
    };
  } catch (error) {
    throw notOpened(error, taken);
  }
}

/** In one step of undo, with their bookmarks and recognition zones. */
export async function insertAdded(app: AppWindow, added: Pages, indexIn: (pages: Pages) => number, zones?: PageZones) {
  const coming = app.get(documentState).extras.outline ? await bookmarksWith(app, added) : [];
  app.doc.updateBoth(({ pages, extras }) => ({
    pages: insertPages(pages, indexIn(pages), added),
    extras: withZones(
      extras.outline && coming.length ? { ...extras, outline: [...extras.outline, ...coming] } : extras,
      zones,
    ),
  }));
  selectPages(app, added);
}

/** After the selected pages, or at the end. */
export async function addFiles(app: AppWindow, files: readonly DocumentFile[]) {
  if (files.length === 0) return;
  await app.run(t('ajout'), async () => {
    const found = await pagesOf(app, files);
    if (!found) return;
    const { pages: added, join, unlocked } = found;
    await insertAdded(app, added, pages => insertionIndexAfterSelection(pages, app.get(selection).pages));
    tellCreated(app, t('{length} page(s) ajoutée(s) depuis {join}', { length: added.length, join }), unlocked);
  });
}
