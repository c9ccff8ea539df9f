import {
  type DocumentExtras,
  type DocumentInfo,
  EMPTY_EXTRAS,
  EMPTY_INFO,
  type PageLayout,
} from '../../../core/document/extras';
import { type PageRef, pagesFromSource } from '../../../core/document/pageRef';
import type { FieldCounts } from '../../../core/forms/file/countFields';
import type { PageSize } from '../../../core/geometry/pageSize';
import { takeOver } from '../../../core/opening/takeOver';
import { ALL_RIGHTS } from '../../../core/pdf/encryption/permissions';
import { zoomFromPdf } from '../../../core/viewer/openingView';
import { compact } from '../../../shared/compact';
import { viewDrawn } from '../drawing/inTurn';
import { loadDrawer } from '../drawing/showPage';
import {
  type EngineDocument,
  enginePage,
  MAX_WHOLE_BYTES,
  prepareEngine,
  readSizes,
  sizeOfPage,
  startPdf,
} from './engine';
// This one listens from the page's start: the other tabs' answers must be there before the first file.
import './ownerPasswords';
import { loadOnce } from '../workers/loadOnce';
import { keepObjects } from './objectsOf';
import type { readSource } from './readSource';
import type { DocumentFile, DocumentSource, SourceProtection } from './source';

export interface OpenedSource {
  source: DocumentSource;
  pages: PageRef[];
  extras: DocumentExtras;
  /**
   * The rest is coming: so far every page of a long one is as large as the first, and only the opening view is known of
   * the settings. It completes the source, and gives the pages with the settings.
   */
  rest?: Promise<Pick<OpenedSource, 'pages' | 'extras'>>;
}

/** Whether a file that asks for this opens in the same view as if it asked for nothing. */
export type SuitsOpening = (info: Pick<DocumentInfo, 'pageLayout' | 'openZoom'>) => boolean;

type SourceFacts = SourceProtection &
  Pick<
    DocumentSource,
    | 'sizes'
    | 'damaged'
    | 'attachmentsLocked'
    | 'structure'
    | 'readingZones'
    | 'hasXfa'
    | 'editorLayerIds'
    | keyof FieldCounts
  >;

/** Below it, a file that isn't large has its sizes from the engine before it is shown. */
const MANY_PAGES = 200;

/** The first picture of a short file is there by then. */
const SOON_MS = 1000;

/** The window soon tells that it opens a file. */
const LONGEST_START_MS = 50;

let lastSourceNumber = 0;

/** Large, and not needed for the first picture of most files. */
const loadReader = loadOnce(() => import('./readSource'));
const loadReadAhead = loadOnce(() => import('../drawing/readAhead'));
/** For what is read of the pages once they are shown. */
export const loadPageReader = loadOnce(() => import('../../../core/opening/takeOverPage'));

/** Loads what the first picture of a file needs, while that file is still on its way. A failure shows when it is opened. */
export const prepareOpening = () => void Promise.allSettled([prepareEngine(), loadDrawer(), loadReadAhead()]);

/** Loads what follows that picture. Large files need it before. */
export const prepareReading = () => void Promise.allSettled([loadReader(), loadPageReader()]);

/**
 * Opens one file, once in the engine and once in the object library. Who calls it ends the source with `destroy`. With
 * `early` it may come before it is whole, as soon as its first page can be shown in the view in which it opens. One of
 * many shares the engine's worker with the others, unless it is large.
 */
export async function openSource(file: DocumentFile, early?: SuitsOpening, isOneOfMany = false): Promise<OpenedSource> {
  const id = `s${++lastSourceNumber}`;
  const { name, bytes, password } = file;

  // At the same time as the engine, unless that would hold up a first page that is seen before.
  const readAtOnce = early?.({}) ? undefined : readInTurn(file);
  const { started, contentConfig, isLong, firstPage } = await (takeAhead(file) ??
    openInEngine(file, early, isOneOfMany));
  const { pdf } = started;

  try {
    const first = readAtOnce ? undefined : await firstPage;
    const reading = readAtOnce ?? readInTurn(file, first && viewDrawn(isLong ? undefined : SOON_MS));
    keepObjects(pdf, reading.editable);
    const sourceOf = (facts: SourceFacts): DocumentSource => ({
      ...started,
      id,
      name,
      bytes,
      password,
      contentConfig,
      editable: reading.editable,
      ...facts,
    });
    const whole = readWhole(pdf, reading.contents, isLong);
    const pages = pagesFromSource(id, pdf.numPages);
    if (!first) {
      const { facts, ...document } = await whole;
      return { source: sourceOf(facts), ...takeOver(id, pages, document) };
    }

    const { sizes: shown } = first;
    const source: DocumentSource = sourceOf({ ...NOTHING_KNOWN, sizes: shown });
    const info = compact({ ...EMPTY_INFO, ...first.info });
    const rest = whole.then(({ facts, ...document }) => {
      // What is shown already is not drawn anew.
      const sizes = facts.sizes.map((size, index) => {
        const before = shown[index];
        return before && isSameSize(size, before) ? before : size;
      });
      Object.assign(source, facts, { sizes });
      return takeOver(id, pages, document);
    });
    return { source, pages, extras: { ...EMPTY_EXTRAS, info }, rest };
  } catch (error) {
    await started.destroy();
    throw error;
  }
}

/** Reads a file once its turn has come. */
function readInTurn(file: DocumentFile, turn = Promise.resolve()): ReturnType<typeof readSource> {
  const reading = turn.then(loadReader).then(({ readSource }) => readSource(file));
  const editable = reading.then(({ editable }) => editable);
  // A file that can't be read here may still be shown.
  editable.catch(() => {});
  return { editable, contents: reading.then(({ contents }) => contents) };
}

type InEngine = ReturnType<typeof openInEngine>;

async function openInEngine(file: DocumentFile, early?: SuitsOpening, isOneOfMany = false) {
  const started = await startEngine(file, isOneOfMany);
  const { pdf } = started;
  const contentConfig = pdf.getOptionalContentConfig();
  // Where the layers can't be read, each drawing fails and tells it.
  contentConfig.catch(() => {});
  const isLong = pdf.numPages >= MANY_PAGES || file.bytes.length > MAX_WHOLE_BYTES;
  // A document that was left on another page opens there.
  if (!early?.({})) return { started, contentConfig, isLong };

  // Asked first: the engine answers nothing while it reads what the page draws.
  const firstPage = lookAtFirstPage(pdf, early, isLong).catch(() => undefined);
  // Where this fails, each drawing fails and tells it too.
  loadReadAhead()
    .then(({ readAhead }) => readAhead({ pdf, pageIndex: 0, contentConfig }))
    .catch(() => {});
  return { started, contentConfig, isLong, firstPage };
}

let ahead: { file: DocumentFile; opened: InEngine } | undefined;

/**
 * Has the engine open the file that is to be opened next. While it asks for parts of a large one, the page had better do
 * nothing else: the answer comes once it reads the first page, or takes longer.
 */
export async function openAhead(file: DocumentFile, early: SuitsOpening) {
  const opened = takeAhead(file) ?? openInEngine(file, early);
  ahead = { file, opened };
  // A failure shows when the file is opened.
  const isUnderWay = opened.then(({ firstPage }) => firstPage).catch(() => {});
  if (file.bytes.length > MAX_WHOLE_BYTES)
    await Promise.race([isUnderWay, new Promise(end => setTimeout(end, LONGEST_START_MS))]);
}

function takeAhead({ bytes, password }: DocumentFile): InEngine | undefined {
  const taken = ahead;
  ahead = undefined;
  if (taken?.file.bytes === bytes && taken.file.password === password) return taken.opened;
  taken?.opened.then(
    ({ started }) => started.destroy(),
    () => {},
  );
  return undefined;
}

async function startEngine({ bytes, password }: DocumentFile, isOneOfMany: boolean) {
  const isLarge = bytes.length > MAX_WHOLE_BYTES;
  const shared = isOneOfMany && !isLarge;
  const given = isLarge || password ? await (await loadReader()).forEngine(bytes, password) : { bytes };
  return startPdf(given.bytes, given.password, { shared }).catch(async error => {
    if (password) throw error;
    const { withoutAttachmentLock, withReason } = await loadReader();
    const readable = await withoutAttachmentLock(bytes);
    if (!readable) throw await withReason(error, bytes);
    return startPdf(readable, undefined, { shared });
  });
}

/**
 * The first page alone. Nothing for a file of which more must be known: one that is protected, or opens in a view of
 * its own.
 */
async function lookAtFirstPage(pdf: EngineDocument, suits: SuitsOpening, isLong: boolean) {
  const [page, permissions, pageLayout, action, measured] = await Promise.all([
    enginePage(pdf, 0),
    pdf.getPermissions(),
    pdf.getPageLayout(),
    pdf.getOpenAction(),
    isLong ? undefined : readSizes(pdf),
  ]);
  const [target = 0, fit, , , factor] = action?.get('dest') ?? [];
  const info = { pageLayout: (pageLayout || undefined) as PageLayout, openZoom: zoomFromPdf(fit?.name, factor ?? 0) };
  const isFirst = target === 0 || target?.num === page.ref?.num;
  const size = sizeOfPage(page);
  const sizes = measured ?? Array<PageSize | undefined>(pdf.numPages).fill(size);
  return size && !permissions && isFirst && suits(info) ? { sizes: sizes as PageSize[], info } : undefined;
}

async function readWhole(
  pdf: EngineDocument,
  reading: ReturnType<typeof readSource>['contents'],
  trustsSizes: boolean,
) {
  const [{ contents, protection }, measured] = await Promise.all([reading, trustsSizes ? null : readSizes(pdf)]);
  const { extras = EMPTY_EXTRAS, altTexts, pageNames, sizes, ...known } = contents ?? {};
  const own = sizes?.length === pdf.numPages ? sizes : undefined;
  const facts: SourceFacts = {
    ...NOTHING_KNOWN,
    ...known,
    ...protection,
    ...(!protection.encryption && (await rightsByEngine(pdf))),
    sizes: measured ?? own ?? (await readSizes(pdf)),
    damaged: !own,
  };
  return { facts, extras, altTexts, ...(pageNames && { pageNames }) };
}

const NOTHING_KNOWN = {
  encryption: null,
  rights: null,
  readOnly: false,
  security: null,
  damaged: false,
  attachmentsLocked: false,
  structure: 'none',
  readingZones: new Map(),
  fieldCount: 0,
  fillableCount: 0,
  signatureFieldCount: 0,
  signatureCount: 0,
  hasXfa: false,
  editorLayerIds: [],
} as const;

const isSameSize = (a: PageSize, b: PageSize) =>
  a.rotate === b.rotate && a.unit === b.unit && String(a.view) === String(b.view);

const NO_CHANGES = { modifying: false, annotating: false, fillingForms: false, assembling: false };

/** For a file whose encryption we can't read ourselves, nor write again: nothing is to be changed that can't be saved. */
async function rightsByEngine(pdf: EngineDocument): Promise<Partial<SourceProtection>> {
  const [granted, { PermissionFlag }] = await Promise.all([pdf.getPermissions(), import('./engineLibrary')]);
  if (!granted || granted.has(PermissionFlag.MODIFY_CONTENTS)) return {};
  return { rights: { ...ALL_RIGHTS, ...NO_CHANGES }, readOnly: true };
}
