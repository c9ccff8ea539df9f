import type { CompareOptions, CompareOutcome, Difference } from '../../../core/comparison/difference';
import type { MarkedZones } from '../../../core/comparison/markedWords';
import type { EngineText } from '../../../core/comparison/reading/itemWords';
import type { Pages } from '../../../core/document/pageList';
import type { PageRef } from '../../../core/document/pageRef';
import { PasswordError } from '../../../core/pdf/encryption/passwordError';
import { adoptForeignRedactions, clearRedactions } from '../../../core/redaction/zones';
import { groupBy } from '../../../shared/groupBy';
import { unpackList } from '../../../shared/packedList';
import { t } from '../../i18n';
import { loadPdf } from '../opening/engine';
import type { DocumentFile, DocumentSource } from '../opening/source';
import { blobOf } from '../workers/blobOf';
import { nextTask } from '../workers/nextTask';
import { type Started, startWorker } from '../workers/startWorker';
import { unlessAborted } from '../workers/unlessAborted';
import type { PageToRead } from './comparer';
import { buildPages, editedPages, type Present } from './editedPages';
import { engineText, presentText } from './engineTexts';

interface Watching {
  /** A sentence for the user. */
  onProgress?(text: string): void;
  signal?: AbortSignal;
  /** Without it, pages count as edited wherever they may be: all is found, only later. */
  present?: Present;
}

/** Between two looks at whether it is still wanted. */
const PAGES_AT_ONCE = 40;
/** So long the words of the last comparison are kept for the next one. */
const REST_MS = 180_000;

interface Worker extends Started<'comparison'> {
  /** The keys of the pages that it has read, and the counts of pages of whole files. */
  read: Set<string>;
  counts: Map<string, number>;
}

let worker: Worker | undefined;
let ending: ReturnType<typeof setTimeout> | undefined;
let last: Promise<unknown> = Promise.resolve();

/** Gives back the memory. The next comparison reads all pages anew. */
export function forgetComparison() {
  clearTimeout(ending);
  worker?.end();
  worker = undefined;
}

/**
 * The document as it is now, beside another PDF: as a save would write it, but with what is marked for redaction. The
 * outcome says what of that no report may tell.
 */
export async function compareWithDocument(
  pages: Pages,
  source: (id: string) => DocumentSource | undefined,
  reference: DocumentFile,
  options: CompareOptions = {},
  watching: Watching = {},
): Promise<CompareOutcome> {
  const { signal } = watching;
  // One after the other: they share what was read.
  const before = last;
  let end = () => {};
  last = new Promise<void>(resolve => {
    end = resolve;
  });
  try {
    await unlessAborted(signal, before);
    clearTimeout(ending);
    return await compare(pages, source, reference, options, watching);
  } catch (error) {
    if (signal?.aborted) throw new DOMException(t('Comparaison arrêtée'), 'AbortError');
    forgetComparison();
    throw error;
  } finally {
    void before.then(end);
    clearTimeout(ending);
    ending = setTimeout(forgetComparison, REST_MS);
  }
}

/** Its marked words are still there to be read. */
function unmarked(page: PageRef): PageRef {
  if (page.redactions.length === 0) return page;
  const bare = bareOf.get(page) ?? clearRedactions([page])[0] ?? page;
  bareOf.set(page, bare);
  return bare;
}
/** The same record each time: by that a page is known to have been read. */
const bareOf = new WeakMap<PageRef, PageRef>();

/** Also of other programs. */
const zonesOn = (pages: Pages): MarkedZones =>
  new Map(
    adoptForeignRedactions(pages).flatMap(({ redactions }, index) =>
      redactions.length ? [[index, redactions] as const] : [],
    ),
  );

async function compare(
  marked: Pages,
  source: (id: string) => DocumentSource | undefined,
  reference: DocumentFile,
  options: CompareOptions,
  { onProgress, signal, present }: Watching,
): Promise<CompareOutcome> {
  const pages = marked.map(unmarked);
  worker ??= {
    ...startWorker('comparison', { brokenOff: () => t('La comparaison s’est interrompue.') }),
    read: new Set(),
    counts: new Map(),
  };
  const { call, read, counts } = worker;

  /** Reads what is not known yet. */
  async function readFile(
    name: string,
    file: Pick<DocumentFile, 'bytes' | 'password'>,
    wanted: readonly PageToRead[] | null,
    tell: Tell,
  ) {
    const known = counts.get(name);
    const missing = (count: number) => (wanted ?? allPages(name, count)).filter(({ key }) => !read.has(key));
    if (known !== undefined && !missing(known).length) return known;
    const opened = await unlessAborted(signal, call('open', name, await blobOf(file.bytes), file.password));
    if ('locked' in opened) throw Object.assign(new PasswordError(), { message: opened.locked });
    if ('unreadable' in opened) return undefined;
    const list = missing(opened.pageCount);
    for (let at = 0; at < list.length; at += PAGES_AT_ONCE) {
      tell(at, opened.pageCount);
      const some = list.slice(at, at + PAGES_AT_ONCE);
      await unlessAborted(signal, call('read', name, some));
      for (const { key } of some) read.add(key);
    }
    await unlessAborted(signal, call('close', name));
    counts.set(name, opened.pageCount);
    return opened.pageCount;
  }

  async function readByEngine(keys: readonly string[], textOf: (at: number) => Promise<EngineText>, tell: Tell) {
    for (const [at, key] of keys.entries()) {
      if (read.has(key)) continue;
      tell(at, keys.length);
      const text = await unlessAborted(
        signal,
        textOf(at).catch(() => NO_TEXT),
      );
      await unlessAborted(signal, call('take', [{ key, ...text }]));
      read.add(key);
    }
  }

  const tellReference: Tell = (at, numPages) =>
    onProgress?.(t('Lecture du document de référence : page {x}/{numPages}…', { x: at + 1, numPages }));
  const tellOpen: Tell = at =>
    onProgress?.(t('Lecture du document ouvert : page {x}/{length}…', { x: at + 1, length: pages.length }));

  const name = `reference ${numberOf(reference.bytes)}`;
  tellReference(0, counts.get(name) ?? 1);
  const count = (await readFile(name, reference, null, tellReference)) ?? (await readDamaged());
  const other = allPages(name, count).map(({ key }) => key);

  /** Its error is the one that the user would get from opening the file. */
  async function readDamaged() {
    const { pdf, destroy } = await unlessAborted(signal, loadPdf(reference.bytes, reference.password));
    try {
      const keys = allPages(name, pdf.numPages).map(({ key }) => key);
      await readByEngine(keys, at => engineText(pdf, at), tellReference);
      counts.set(name, pdf.numPages);
      return pdf.numPages;
    } finally {
      void destroy();
    }
  }

  const keys = new Map<PageRef, string>();
  const edited = new Set(editedPages(pages, present));
  const settings = edited.size === pages.length ? numberOf(present?.extras ?? NO_SETTINGS) : 0;
  for (const page of pages)
    keys.set(page, edited.has(page) ? `edited ${numberOf(page)} ${settings}` : `${page.sourceId} ${page.pageIndex}`);
  const keyOf = (page: PageRef) => keys.get(page) as string;

  tellOpen(0, pages.length);
  for (const [id, own] of groupBy(pages, ({ sourceId }) => sourceId)) {
    const file = source(id);
    if (!file || file.damaged) {
      await readByEngine(
        own.map(keyOf),
        at => (file ? presentText(own[at] as PageRef, file) : Promise.resolve(NO_TEXT)),
        tellOpen,
      );
      continue;
    }
    const untouched = own
      .filter(page => !edited.has(page))
      .map(page => ({ key: keyOf(page), pageIndex: page.pageIndex }));
    if (untouched.length) await readFile(id, file, untouched, tellOpen);
  }
  const toBuild = pages.filter(page => edited.has(page) && !read.has(keyOf(page)));
  if (toBuild.length) {
    const ids = [...new Set(toBuild.map(({ sourceId }) => sourceId))];
    const sources = ids.flatMap(id => source(id) ?? []);
    const bytes = await buildPages(toBuild, pages, sources, present, signal);
    const built = toBuild.map((page, pageIndex) => ({ key: keyOf(page), pageIndex }));
    await readFile('built', { bytes }, built, tellOpen);
  }

  onProgress?.(t('Comparaison…'));
  const open = pages.map(keyOf);
  const [older, newer] = options.openIsOld ? [open, other] : [other, open];
  // From here on, only these are known there.
  const needed = new Set([...older, ...newer]);
  for (const key of read) if (!needed.has(key)) read.delete(key);
  const { differences, ...outcome } = await unlessAborted(
    signal,
    call('compare', older, newer, options, zonesOn(marked)),
  );
  return { ...outcome, differences: (await unlessAborted(signal, unpackList(differences, nextTask))) as Difference[] };
}

type Tell = (at: number, count: number) => void;

const NO_SETTINGS = {};
const NO_TEXT: EngineText = { items: [], box: [0, 0, 612, 792], rotation: 0 };

const allPages = (name: string, count: number): PageToRead[] =>
  Array.from({ length: count }, (_, pageIndex) => ({ key: `${name} ${pageIndex}`, pageIndex }));

const numbers = new WeakMap<object, number>();
let highest = 0;

/** The same object has the same number, as long as it lives. */
function numberOf(object: object) {
  const number = numbers.get(object) ?? ++highest;
  numbers.set(object, number);
  return number;
}
