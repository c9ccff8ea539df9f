import { type Pages, pagesAt } from '../../../../core/document/pageList';
import { extractIndexHtml } from '../../../../core/pages/splitting/extractIndexHtml';
import { safeFileName } from '../../../../core/pages/splitting/fileNames';
import { partPages, type SplitPart } from '../../../../core/pages/splitting/splitPart';
import { samePath } from '../../../../shared/recentFolders';
import { lang, t } from '../../../i18n';
import { baseName, documentState } from '../../../state/document/document';
import { unchangedSignedFile } from '../../../state/document/unchangedFile';
import { setStatus } from '../../../state/frame/status';
import { loadOpenMode } from '../../../state/frame/tabs';
import type { ActionWindow, AppWindow } from '../../../window/appWindow';
import { unlockAttachments } from '../../files/passwords/unlockAttachments';
import { joinLosses, savedApart } from '../../files/saving/leftOut';
import { askConfirm } from '../../kit/prompts';
import { NO_PAGE_LEFT, removePages } from '../arrangePages';
import { saveParts } from '../splitting/saveParts';

export interface ExtractChoice {
  /** From 1, in the order of the extract. */
  pages: readonly number[];
  /** From the document, once they are in the extract. */
  remove: boolean;
  /** As a new document that is not saved yet. Never with `separate`. */
  open: boolean;
  /** A file for each page. */
  separate: boolean;
  /** A file for each bookmark instead, and perhaps a page that leads to them. */
  bookmarks?: { parts: readonly SplitPart[]; index: boolean };
}

interface Extraction {
  choice: ExtractChoice;
  /** Of the document when it began. */
  all: Pages;
  /** Those that are extracted. */
  pages: Pages;
  signal: AbortSignal;
}

/** Answers with what the user is told, or null when he leaves a question. */
type Save = (app: ActionWindow, extraction: Extraction) => Promise<string | null>;

/** False when the user has left one of its questions: then nothing is saved, and nothing removed. */
export async function extractPages(app: ActionWindow, choice: ExtractChoice, signal: AbortSignal): Promise<boolean> {
  const { pages: all } = app.get(documentState);
  const pages = pagesAt(all, choice.pages);
  if (choice.remove && !(await agreesToLoseMarked(pages))) return false;
  if (!(await unlockAttachments(app))) return false;

  const save = choice.bookmarks
    ? saveByBookmarks
    : choice.separate
      ? saveEach
      : choice.open
        ? openExtract
        : saveExtract;
  const done = await save(app, { choice, all, pages, signal });
  if (done === null) return false;
  setStatus(app, done);
  if (choice.remove) removeExtracted(app, pages);
  return true;
}

/** The extract has its marked zones taken out. With the pages gone from here too, what was under them is nowhere. */
async function agreesToLoseMarked(pages: Pages) {
  const count = pages.filter(({ redactions }) => redactions.length > 0).length;
  const message = t(
    '{count} page(s) extraite(s) portent des zones à caviarder. Dans l’extrait, ce qui se trouve sous ces zones est supprimé définitivement ; ces pages quittent ensuite ce document. Continuer ?',
    { count },
  );
  return count === 0 || askConfirm({ title: t('Caviardage'), message, confirm: t('Extraire et supprimer') });
}

const saveByBookmarks: Save = async (app, { choice: { bookmarks }, all, signal }) => {
  const { parts, index } = bookmarks ?? { parts: [], index: false };
  const html = extractIndexHtml(app.get(baseName), parts, lang);
  const saved = await saveParts(app, {
    title: t('Dossier où enregistrer les fichiers des signets'),
    parts: parts.map(part => ({
      name: part.folder ? `${part.folder}/${part.name}` : part.name,
      pages: pagesAt(all, partPages(part)),
      title: part.title?.trim(),
    })),
    ...(index && { more: [{ name: 'index.html', bytes: new TextEncoder().encode(html) }] }),
    signal,
  });
  if (saved === null) return null;
  const { folder, losses } = saved;
  const { length } = parts;
  const done = index
    ? t('{length} fichier(s) enregistré(s) dans {folder}, avec index.html', { length, folder })
    : t('{length} fichier(s) enregistré(s) dans {folder}', { length, folder });
  return savedApart(losses, t('Extrait'), done);
};

const LONGEST_STEM = 150;

const saveEach: Save = async (app, { choice, pages, signal }) => {
  const stem = safeFileName(app.get(baseName), LONGEST_STEM);
  const parts = pages.map((page, index) => ({
    name: t('{stem} - page {x}.pdf', { stem, x: choice.pages[index] }),
    pages: [page],
  }));
  const saved = await saveParts(app, { title: t('Dossier où enregistrer les pages'), parts, signal });
  if (saved === null) return null;
  const { folder, losses } = saved;
  const done = t('{length} fichier(s) enregistré(s) dans {folder}', { length: parts.length, folder });
  return savedApart(losses, t('Extrait'), done);
};

const titleOf = (app: AppWindow) => t('{stem} (extrait)', { stem: app.get(baseName) });

/** An extract of all pages of a signed file is that file, and signed too. */
async function buildExtract(app: AppWindow, pages: Pages, options: { title: string; signal: AbortSignal }) {
  const all = app.get(documentState).pages;
  const isWhole = pages.length === all.length && pages.every((page, index) => page === all[index]);
  const file = isWhole && unchangedSignedFile(app);
  return file ? { ...joinLosses([]), bytes: file.bytes } : app.doc.build(pages, options);
}

const openExtract: Save = async (app, { pages, signal }) => {
  const title = titleOf(app);
  const built = await buildExtract(app, pages, { title, signal });
  signal.throwIfAborted();
  const madeOf = app.get(documentState).file?.location;
  await app.platform.tabs.open([[{ name: `${title}.pdf`, bytes: built.bytes, unsaved: true, madeOf }]], loadOpenMode());
  const { length } = pages;
  return savedApart(built, t('Extrait'), t('{length} page(s) extraite(s) dans un nouveau document.', { length }));
};

const saveExtract: Save = async (app, { pages, signal }) => {
  const title = titleOf(app);
  const location = await app.platform.chooseSavePath(`${title}.pdf`);
  if (location === null) return null;
  if (samePath(location, app.get(documentState).file?.location ?? ''))
    throw new Error(t('Ce fichier est celui du document ouvert : donnez un autre nom à l’extrait.'));
  // The user has just agreed to replace what is there now.
  const expected = await app.platform.fileVersion(location).catch(() => undefined);
  const built = await buildExtract(app, pages, { title, signal });
  signal.throwIfAborted();
  await app.platform.saveTo(location, built.bytes, expected);
  const { length } = pages;
  return savedApart(built, t('Extrait'), t('{length} page(s) extraite(s) vers {location}', { length, location }));
};

function removeExtracted(app: AppWindow, extracted: Pages) {
  const ids = new Set(extracted.map(({ id }) => id));
  // The document may have lost the others meanwhile.
  if (app.get(documentState).pages.every(({ id }) => ids.has(id))) setStatus(app, NO_PAGE_LEFT);
  else removePages(app, ids);
}
