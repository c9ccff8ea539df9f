import { type Pages, pagesAt } from '../../../../core/document/pageList';
import { extractIndexHtml } from '../../../../core/pages/splitting/extractIndexHtml';
import { safeFileName } from '../../../../core/pages/splitting/fileNames';
import { partPages, type SplitPart } from '../../../../core/pages/splitting/splitPart';
import { lang, t } from '../../../i18n';
import { baseName, documentState } from '../../../state/document/document';
import { passwordForTabs } from '../../../state/document/encryption';
import { unchangedSignedFile } from '../../../state/document/unchangedFile';
import { setNotice, setStatus, status } from '../../../state/frame/status';
import { loadOpenMode } from '../../../state/frame/tabs';
import type { LeavingFile } from '../../../state/redaction/lookForTraces';
import { allRemoved } from '../../../state/redaction/redactionTraces';
import { finishTyping } from '../../../state/typing/typing';
import type { ActionWindow, AppWindow } from '../../../window/appWindow';
import { hiddenLayers } from '../../files/saving/hiddenLayers';
import { joinLosses, nextSentence, savedApart } from '../../files/saving/leftOut';
import { saveCopy } from '../../files/saving/saveCopy';
import { askConfirm } from '../../kit/dialogs/prompts';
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
  /** The pages that are extracted. */
  pages: Pages;
  asks(): Promise<boolean>;
}

type Extract = (app: ActionWindow, extraction: Extraction) => Promise<boolean>;

/** False when the user has left one of its questions: then nothing is saved, and nothing removed. */
export async function extractPages(app: ActionWindow, choice: ExtractChoice): Promise<boolean> {
  finishTyping(app);
  const { pages: all } = app.get(documentState);
  const pages = pagesAt(all, choice.pages);
  const extract = choice.bookmarks ? saveByBookmarks : choice.separate ? saveEach : saveExtract;
  const asks = async () => !choice.remove || agreesToLoseMarked(pages);
  const isDone = await extract(app, { choice, all, pages, asks });
  if (!isDone || !choice.remove) return isDone;
  // The message says where the pages are now, and what they lack there: the sentence about their removal must not hide
  // that.
  const { message, stays } = app.get(status);
  removeExtracted(app, pages);
  (stays ? setNotice : setStatus)(app, nextSentence(message, app.get(status).message));
  return true;
}

/** The extract has its marked zones taken out. With the pages gone from here too, what was under them is nowhere. */
async function agreesToLoseMarked(pages: Pages) {
  const count = pages.filter(({ redactions }) => redactions.length > 0).length;
  const message = t(
    '{count} {count|page extraite porte|pages extraites portent} des zones à caviarder. Dans l’extrait, ce qui se trouve sous ces zones est supprimé définitivement ; {count|cette page quitte|ces pages quittent} ensuite ce document. Continuer ?',
    { count },
  );
  return count === 0 || askConfirm({ title: t('Caviardage'), message, confirm: t('Extraire et supprimer') });
}

const saveByBookmarks: Extract = (app, { choice: { bookmarks }, all, asks }) => {
  const { parts, index } = bookmarks ?? { parts: [], index: false };
  const { length } = parts;
  return saveCopy(app, {
    of: 'pages',
    asks,
    make: app =>
      saveParts(app, {
        title: t('Dossier où enregistrer les fichiers des signets'),
        parts: parts.map(part => ({
          name: part.folder ? `${part.folder}/${part.name}` : part.name,
          pages: pagesAt(all, partPages(part)),
          title: part.title?.trim(),
        })),
        ...(index && { more: [{ name: 'index.html', bytes: indexPage(app, parts) }] }),
      }),
    says({ folder, losses }) {
      const done = index
        ? t('{length} fichier(s) enregistré(s) dans {folder}, avec index.html', { length, folder })
        : t('{length} fichier(s) enregistré(s) dans {folder}', { length, folder });
      return savedApart(losses, t('Extrait'), done);
    },
  });
};

const indexPage = (app: AppWindow, parts: readonly SplitPart[]) =>
  new TextEncoder().encode(extractIndexHtml(app.get(baseName), parts, lang));

const LONGEST_STEM = 150;

const saveEach: Extract = (app, { choice, pages, asks }) => {
  const stem = safeFileName(app.get(baseName), LONGEST_STEM);
  const parts = pages.map((page, index) => ({
    name: t('{stem} - page {x}.pdf', { stem, x: choice.pages[index] }),
    pages: [page],
  }));
  const { length } = parts;
  return saveCopy(app, {
    of: 'pages',
    asks,
    make: app => saveParts(app, { title: t('Dossier où enregistrer les pages'), parts }),
    says: ({ folder, losses }) =>
      savedApart(losses, t('Extrait'), t('{length} fichier(s) enregistré(s) dans {folder}', { length, folder })),
  });
};

const titleOf = (app: AppWindow) => t('{stem} (extrait)', { stem: app.get(baseName) });

/** An extract of all pages of a signed file is that file, and signed too. */
async function buildExtract(app: ActionWindow, pages: Pages) {
  const all = app.get(documentState).pages;
  const isWhole = pages.length === all.length && pages.every((page, index) => page === all[index]);
  const file = isWhole && unchangedSignedFile(app);
  return file
    ? { ...joinLosses([]), bytes: file.bytes, hiddenLayers: await hiddenLayers(app, pages) }
    : app.doc.build(pages, {
        title: titleOf(app),
        signal: app.signal,
        onProgress: app.track(t('Extraction des pages')),
      });
}

const saveExtract: Extract = (app, { choice: { open }, pages, asks }) => {
  const { length } = pages;
  return saveCopy(app, {
    of: 'pages',
    asks,
    name: `${titleOf(app)}.pdf`,
    handTo: open ? file => openUnsaved(app, file) : undefined,
    make: app => buildExtract(app, pages),
    says: (built, location) =>
      savedApart(
        built,
        t('Extrait'),
        location
          ? t('{length} page(s) extraite(s) vers {location}', { length, location })
          : t('{length} page(s) extraite(s) dans un nouveau document.', { length }),
      ),
  });
};

/** What was redacted here may still be told there. */
async function openUnsaved(app: AppWindow, { removedTexts, ...made }: LeavingFile) {
  const { file, extras } = app.get(documentState);
  const password = await passwordForTabs(app, extras);
  await app.platform.tabs.open(
    [[{ ...made, password, unsaved: true, madeOf: file?.location, removedTexts: allRemoved(app, removedTexts) }]],
    loadOpenMode(),
  );
}

function removeExtracted(app: AppWindow, extracted: Pages) {
  const ids = new Set(extracted.map(({ id }) => id));
  // The document may have lost the others meanwhile.
  if (app.get(documentState).pages.every(({ id }) => ids.has(id))) setStatus(app, NO_PAGE_LEFT);
  else removePages(app, ids);
}
