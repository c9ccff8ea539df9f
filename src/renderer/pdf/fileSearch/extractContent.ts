// What a search needs to know of a file. It runs in a worker: a page would be held up.

import { t } from '../../../core/i18n';
import { isGarbled } from '../../../core/ocr/isGarbled';
import type { IndexedContent } from '../../../core/search/embeddedIndex';
import type { StoredProps } from '../../../core/search/fileHits';
import type { IndexContentFlags } from '../../../core/search/indexedKinds';
import { pdfDate } from '../../../core/search/pdfDate';
import { type PageTextItem, plainText } from '../../../core/search/prepare';
import { signaturesOf } from '../../../core/search/signatureTexts';
import { compact, unlessEmpty } from '../../../shared/compact';
import { type EngineDocument, type EnginePage, enginePage, startPdf } from '../engine';

/** A few kilobytes can unfold to any text: no document of an office has as many letters. */
const MOST_LETTERS = 50_000_000;

const joined = (separator: string, ...parts: readonly unknown[]) =>
  parts.filter(part => typeof part === 'string' && part).join(separator);
const isNotEmpty = (text: string) => text !== '';

/**
 * `onPage` hears of the pages that are done, and how many there are. It fails when the file can't be opened, or none of
 * its pages read; a single one that can't is empty.
 */
export async function extractIndexedContent(
  bytes: Uint8Array,
  kinds: IndexContentFlags,
  signal?: AbortSignal,
  onPage?: (done: number, count: number) => void,
): Promise<IndexedContent> {
  const { pdf, destroy } = await startPdf(bytes);
  try {
    const { pages, comments, files } = await readPages(pdf, signal, onPage);
    const { fields, signed } = await readForm(pdf);
    return compact<IndexedContent>({
      pages,
      props: { ...(await propsOf(pdf)) },
      comments: kinds.comments && comments.some(isNotEmpty) ? comments : undefined,
      bookmarks: kinds.bookmarks ? unlessEmpty(await bookmarksOf(pdf)) : undefined,
      attachments: kinds.attachments ? unlessEmpty([...new Set([...(await filesOf(pdf)), ...files])]) : undefined,
      signatures: kinds.signatures && signed.length ? unlessEmpty(await signaturesOf(bytes, signed)) : undefined,
      fields: kinds.fields ? unlessEmpty(fields) : undefined,
    });
  } finally {
    await destroy();
  }
}

async function readPages(pdf: EngineDocument, signal?: AbortSignal, onPage?: (done: number, count: number) => void) {
  const pages: string[] = [];
  const comments: string[] = [];
  const files: string[] = [];
  let [letters, failures] = [0, 0];
  let firstFailure: unknown;
  for (let index = 0; index < pdf.numPages; index++) {
    if (signal?.aborted) throw new DOMException(t('Indexation arrêtée'), 'AbortError');
    onPage?.(index, pdf.numPages);
    const read = await readPage(pdf, index).catch(error => {
      firstFailure ??= error;
      failures++;
      return { text: '', comment: '', attached: [] };
    });
    letters += read.text.length;
    if (letters > MOST_LETTERS) throw new Error(t('ce fichier a trop de texte pour être cherché'));
    pages.push(read.text);
    comments.push(read.comment);
    files.push(...read.attached);
  }
  if (failures > 0 && failures === pdf.numPages) throw firstFailure;
  onPage?.(pdf.numPages, pdf.numPages);
  return { pages, comments, files };
}

interface EngineAnnotation {
  subtype: string;
  titleObj?: { str: string };
  contentsObj?: { str: string };
  file?: { filename: string };
}

async function readPage(pdf: EngineDocument, index: number) {
  const page = await enginePage(pdf, index);
  const { items } = await page.getTextContent();
  const text = plainText(items.filter(item => 'str' in item && !isGarbled(item.str)) as PageTextItem[]);
  const annotations = await annotationsOf(page);
  page.cleanup();
  return {
    text,
    comment: annotations
      .filter(({ subtype }) => !['Link', 'Widget', 'Popup'].includes(subtype))
      .map(({ titleObj, contentsObj }) => joined(' : ', titleObj?.str, contentsObj?.str))
      .filter(isNotEmpty)
      .join('\n'),
    attached: annotations.flatMap(({ subtype, file, contentsObj }) =>
      subtype === 'FileAttachment' && file?.filename ? joined(' — ', file.filename, contentsObj?.str) : [],
    ),
  };
}

const annotationsOf = (page: EnginePage): Promise<EngineAnnotation[]> => page.getAnnotations().catch(() => []);

type Entries = Readonly<Record<string, unknown>> & { Custom?: ReadonlyMap<string, unknown> };

export async function propsOf(pdf: EngineDocument): Promise<StoredProps> {
  const info = await pdf.getMetadata().then(
    ({ info }) => info as Entries,
    (): Entries => ({}),
  );
  const text = (key: string) => {
    const value = info[key];
    return typeof value === 'string' && value.trim() ? value : undefined;
  };
  const date = (key: string) => {
    const value = pdfDate(info[key]);
    return value && Number.isFinite(value.getTime()) ? value.toISOString() : undefined;
  };
  const custom = Array.from(info.Custom ?? []).flatMap(([key, value]) =>
    typeof value === 'string' || typeof value === 'number' ? [[key, String(value)] as const] : [],
  );
  return compact<StoredProps>({
    title: text('Title'),
    author: text('Author'),
    subject: text('Subject'),
    keywords: text('Keywords'),
    creator: text('Creator'),
    producer: text('Producer'),
    created: date('CreationDate'),
    modified: date('ModDate'),
    custom: custom.length ? Object.fromEntries(custom) : undefined,
  });
}

type EngineBookmarks = Awaited<ReturnType<EngineDocument['getOutline']>>;
type EngineDestination = EngineBookmarks[number]['dest'];

async function bookmarksOf(pdf: EngineDocument) {
  const found: { title: string; page: number | null }[] = [];
  const waiting = [...((await pdf.getOutline().catch(() => null)) ?? [])].reverse();
  for (let next = waiting.pop(); next; next = waiting.pop()) {
    found.push({ title: next.title, page: await outlinePage(pdf, next.dest) });
    waiting.push(...(next.items as EngineBookmarks).toReversed());
  }
  return found;
}

/** From 1; null for a bookmark that leads to no page. */
export async function outlinePage(pdf: EngineDocument, destination: EngineDestination): Promise<number | null> {
  try {
    const [target] = (typeof destination === 'string' ? await pdf.getDestination(destination) : destination) ?? [];
    if (typeof target === 'number') return target + 1;
    return target ? (await pdf.getPageIndex(target)) + 1 : null;
  } catch {
    return null;
  }
}

async function filesOf(pdf: EngineDocument) {
  const files = await pdf.getAttachments().catch(() => null);
  return Array.from((files ?? new Map()) as Map<string, { filename?: string; description?: string }>).map(
    ([key, { filename, description }]) => joined(' — ', filename || key, description),
  );
}

interface EngineField {
  type?: string;
  value?: unknown;
  password?: boolean;
}

async function readForm(pdf: EngineDocument) {
  const form = ((await pdf.getFieldObjects().catch(() => null)) ?? new Map()) as Map<string, EngineField[]>;
  const fields: string[] = [];
  const signed: string[] = [];
  for (const [name, widgets] of form) {
    const type = widgets.find(widget => widget.type)?.type;
    if (type === 'signature') signed.push(name);
    // What is typed unseen is not to be read in an index.
    if (!type || type === 'signature' || type === 'button' || widgets.some(({ password }) => password)) continue;
    const value = widgets.map(widget => widget.value).find(value => value && value !== 'Off' && String(value));
    if (value) fields.push(joined(' : ', name, Array.isArray(value) ? value.join(', ') : String(value)));
  }
  return { fields, signed };
}
