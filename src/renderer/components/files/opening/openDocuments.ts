import type { DocumentToOpen } from '../../../../bridge/documents';
import type { Off } from '../../../../shared/signal';
import { t } from '../../../i18n';
import { describeLoadError } from '../../../pdf/opening/describeLoadError';
import { openAhead, prepareOpening, prepareReading } from '../../../pdf/opening/openSource';
import type { DocumentFile, DocumentSource } from '../../../pdf/opening/source';
import { nextTask } from '../../../pdf/workers/nextTask';
import type { Platform } from '../../../platform/platform';
import { commentsUi } from '../../../state/comments/comments';
import { documentState, hasDoc } from '../../../state/document/document';
import { rightsDialog } from '../../../state/document/protection';
import { askPassword, passwordState } from '../../../state/files/passwordPrompt';
import { remember } from '../../../state/files/recents';
import { backstage } from '../../../state/frame/frame';
import { loadOpenMode, tabsState } from '../../../state/frame/tabs';
import { recognition } from '../../../state/ocr/recognition';
import { readingUi } from '../../../state/readingZones';
import { learnRemoved } from '../../../state/redaction/redactionTraces';
import { deselectEverything } from '../../../state/selection';
import { chooseTool } from '../../../state/tools';
import { hasUnsaved } from '../../../state/typing/typing';
import { placedGuides } from '../../../state/viewer/viewAids';
import type { AppWindow } from '../../../window/appWindow';
import { defineSlice, derive } from '../../../window/slices';
import { askConfirm } from '../../kit/dialogs/prompts';
import { adoptRecovered } from '../saving/autoSave';
import { interruptedDocument } from './interrupted';
import { notOpened } from './notOpened';
import { fileOf, onlyOnce } from './onlyOnce';
import { applyOpeningView, keepScale, suitsEarlyView } from './openingView';
import { tellOfOpening } from './tellOfOpening';

/** A page that takes longer is seen while it is drawn. */
const LONGEST_DRAWING_MS = 4000;

const opening = defineSlice({
  /** A second document that comes while the first is still being read must not open here too. */
  here: false,
  /** Of the file that is being opened here. */
  location: undefined as string | undefined,
  /** Until the core has said what this tab was made for. */
  isNew: true,
  /** Of what it was made for, something has opened or nothing will. */
  isSettled: false,
});

/** Another object once a document has been opened here, and the window is ready for it. */
export const lastOpening = defineSlice({
  edition: 0,
  /** The user has seen it before: its window had ended without him, or he has just scanned it. */
  isKnown: false,
});

/** The tab is not free, though it may show nothing yet. */
const awaitsDocument = derive(
  ({ get }) => [get(opening).here, get(opening).isNew, get(passwordState).prompt, get(documentState).following],
  (...reasons) => reasons.some(Boolean),
);

/** The start page stays until the first page of a document takes its place. */
export const showsStartPage = derive(
  ({ get }) => [get(opening).isSettled, get(documentState).following],
  (isSettled, following) => isSettled && !following,
);

/** Nothing that this tab was made for is on its way any more, nor waits for a password. */
export const isAtRest = derive(
  ({ get }) => [get(documentState).following, get(opening).isSettled, get(awaitsDocument)],
  (following, isSettled, isAwaited) => !!following || (isSettled && !isAwaited),
);

/** Of the file that will be the document's, once it is open. */
export const awaitedLocation = derive(
  ({ get }) => [get(opening).location, get(passwordState).prompt?.files],
  (location, locked = []) => location ?? (locked.length === 1 ? locked[0]?.location : undefined),
);

const isTaken = (app: AppWindow) => app.get(hasDoc) || app.get(awaitsDocument);

/** What this tab was made for is on its way, and opens in the engine, while its window is being drawn. */
export function askAhead(platform: Platform): Platform {
  let documents: ReturnType<Platform['initialDocuments']> | undefined = platform.initialDocuments();
  documents.then(
    ([files = []]) => {
      const [file, second] = files;
      if (!file) prepareReading();
      else if (!second && !file.recovery) void openAhead(file, suitsEarlyView(file));
    },
    () => {},
  );
  function initialDocuments() {
    const asked = documents ?? platform.initialDocuments();
    // The bytes of the files go with the document.
    documents = undefined;
    return asked;
  }
  return { ...platform, initialDocuments };
}

/** What this tab was made for. It stays unseen until it has something to show. */
export async function openInitial(app: AppWindow) {
  const unlessItFails = (documents: Promise<DocumentToOpen[]>) =>
    documents.catch(error => {
      tellNotOpened(app, error);
      return [];
    });
  const waiting = new AbortController();
  let isOutdated = false;
  const follow = () => {
    isOutdated = true;
  };
  addEventListener('storage', follow, { signal: waiting.signal });
  const documents = [
    ...(await unlessItFails(interruptedDocument(app))),
    ...(await unlessItFails(app.platform.initialDocuments())),
  ];
  waiting.abort();
  if (isOutdated) app.renew();
  app.set(opening, { isNew: false });
  if (documents.length) await openInTabs(app, documents);
  else if (!app.get(documentState).following) leaveIfEmpty(app);
}

/**
 * Opens the first document in this tab if that is free, and all others in tabs of their own. None ever replaces
 * another, and one whose file is open already is shown where it is.
 */
export const openDocuments = (app: AppWindow, documents: readonly DocumentToOpen[]) =>
  onlyOnce(app, documents, fileOf, wanted => openInTabs(app, wanted));

async function openInTabs(app: AppWindow, documents: readonly DocumentToOpen[]) {
  const elsewhere = documents.filter(files => files.length > 0);
  // A document that does not open leaves the tab to the next.
  for (let first = next(); first; first = next()) await openHere(app, first);
  function next() {
    return isTaken(app) ? undefined : elsewhere.shift();
  }
  if (elsewhere.length > 0) {
    app.set(backstage, { shown: null });
    await app.platform.tabs.open(elsewhere, loadOpenMode()).catch(error => tellNotOpened(app, error));
  }
  leaveIfEmpty(app);
}

/** Opens files on disk in the same way. Each other tab reads its file itself. */
export const openPaths = (app: AppWindow, paths: readonly string[]) =>
  onlyOnce(
    app,
    paths,
    path => ({ path }),
    wanted => openPathsInTabs(app, wanted),
  );

async function openPathsInTabs(app: AppWindow, paths: readonly string[]) {
  const elsewhere = [...paths];
  while (!isTaken(app) && elsewhere.length > 0) {
    const file = await readHere(app, elsewhere.shift() ?? '');
    if (file) await openInTabs(app, [[file]]);
  }
  if (elsewhere.length === 0) return;
  app.set(backstage, { shown: null });
  await app.platform.tabs.openPaths(elsewhere, loadOpenMode()).catch(error => tellNotOpened(app, error));
}

async function readHere(app: AppWindow, path: string) {
  app.set(opening, { here: true });
  try {
    return await app.platform.readFile(path);
  } catch (error) {
    tellNotOpened(app, error);
  } finally {
    app.set(opening, { here: false });
  }
}

/** In one box with those of other tabs, where the user is. */
export const tellNotOpened = (app: AppWindow, ...errors: readonly unknown[]) =>
  app.platform.tabs.notOpened(errors.map(describeLoadError));

/** Opens files as one document: beside the one that is shown, or with `here` in its place. */
export async function openFiles(app: AppWindow, files: DocumentToOpen, here = false) {
  if (!here || app.get(documentState).following) return openDocuments(app, [files]);
  await onlyOnce(app, [files], fileOf, async ([wanted = []]) => {
    if (wanted.length > 0 && (await mayAbandon(app))) await openHere(app, wanted);
  });
}

const mayAbandon = async (app: AppWindow) =>
  !app.get(hasUnsaved) ||
  askConfirm({
    title: t('Modifications non enregistrées'),
    message: t('Abandonner les modifications non enregistrées ?'),
    confirm: t('Abandonner'),
  });

/** The passwords of recovery copies that nobody could open otherwise. */
async function withKeptPasswords(app: AppWindow, files: readonly DocumentFile[]) {
  const [only] = files;
  if (!only?.recovery?.locked || only.password) return files;
  const { lockedCopy } = await import('../saving/lockedCopies');
  const secret = await lockedCopy(app, only.recovery);
  return secret ? [{ ...only, password: secret.password }] : files;
}

/** Whatever was to be asked about the document that is shown has been asked. After a failure that one stays. */
export async function openHere(app: AppWindow, files: readonly DocumentFile[], mayReplace?: () => boolean) {
  const only = files.length === 1 ? files[0] : undefined;
  const { edition } = app.get(documentState);
  const takesPlace = app.get(hasDoc);
  let failure: unknown;
  let stopKeeping: Off | undefined;
  function show() {
    clearWindow(app);
    applyOpeningView(app, only);
  }
  function showEarly() {
    show();
    stopKeeping = keepScale(app);
    // A new window takes longer to come to the screen than its page to be drawn. It comes with the place of that page.
    if (app.get(tabsState).tabs.length === 1)
      requestAnimationFrame(() => void nextTask().then(app.platform.tabs.ready));
    void showTab(app);
  }
  app.set(opening, { here: true, location: only?.location });
  try {
    if (only && !only.recovery) await openAhead(only, suitsEarlyView(only));
    await app.run(t('ouverture'), async inner => {
      try {
        const isHere = await inner.doc.open(await withKeptPasswords(app, files), {
          early: only && { suits: suitsEarlyView(only), show: showEarly },
          mayReplace,
        });
        if (!isHere) return;
      } catch (error) {
        const goOn = (completed: readonly DocumentFile[]) =>
          openHere(app, completed, mayReplace).then(() => leaveIfEmpty(app));
        if (askPassword(app, error, files, goOn, () => leaveIfEmpty(app))) return;
        failure = notOpened(error, files);
        throw failure;
      }
      if (!stopKeeping) show();
      if (only?.recovery) await adoptRecovered(app, only.recovery);
      if (only) remember(app, only.name, only.location);
      app.set(rightsDialog, { source: app.get(documentState).sources.find(isOnlyRead) ?? null });
      tellOfOpening(app, files);
      const { removedTexts = [] } = only ?? {};
      learnRemoved(app, removedTexts);
      if (removedTexts.length)
        void import('../../../state/redaction/lookForTraces').then(({ lookInSource }) => lookInSource(app));
      app.set(lastOpening, {
        edition: app.get(documentState).edition,
        isKnown: files.some(({ recovery, interrupted, scanned }) => recovery || interrupted || scanned),
      });
    });
  } finally {
    stopKeeping?.();
    app.set(opening, { here: false, location: undefined });
    // The engine starts anew while a password is typed, and for who goes from one file to the next.
    if (takesPlace || !app.get(hasDoc)) prepareOpening();
  }
  if (failure) tellNotOpened(app, failure);
  else if (!stopKeeping) void showTab(app);
  if (app.get(hasDoc)) app.set(opening, { isSettled: true });
  if (only?.print && app.get(documentState).edition !== edition) app.command('print');
}

/** Who may fill in a form has come for that. */
const isOnlyRead = ({ readOnly, rights, fieldCount }: DocumentSource) =>
  readOnly && !(rights?.fillingForms && fieldCount);

/** A tab that was made for a document, and has none, goes. */
function leaveIfEmpty(app: AppWindow) {
  if (isTaken(app)) return;
  app.set(opening, { isSettled: true });
  app.platform.tabs.openedNothing();
  void showTab(app);
}

/** A new tab comes to the screen with its first page, with a question, or with the start page. */
export async function showTab(app: AppWindow) {
  await untilDrawn(app);
  // The picture of the page is still on the way: a window that came now would show the one before, an empty page.
  await new Promise(sent => requestAnimationFrame(() => setTimeout(sent)));
  app.platform.tabs.ready();
}

/** The document can be seen, or takes too long. */
export async function untilDrawn(app: AppWindow) {
  const latest = performance.now() + LONGEST_DRAWING_MS;
  const isDrawn = () =>
    !app.get(hasDoc) || document.querySelector('.viewer-page :is([data-state=drawn], [data-state=failed])');
  do await new Promise(requestAnimationFrame);
  while (!isDrawn() && performance.now() < latest);
}

/** Of all that belonged to the document before. Whoever opens a form expects to fill it in, and not to draw on it. */
export function clearWindow(app: AppWindow) {
  deselectEverything(app);
  chooseTool(app, 'select');
  app.set(commentsUi, { hidden: false });
  app.set(readingUi, { drawing: false });
  app.set(recognition, { shown: false, verifying: false });
  app.set(placedGuides, { guides: [] });
  app.set(backstage, { shown: null });
}
