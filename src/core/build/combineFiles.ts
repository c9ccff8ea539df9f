import { reasonOf } from '../../shared/reasonOf';
import { bookmarksFromOutlines } from '../document/bookmarks';
import { EMPTY_EXTRAS } from '../document/extras';
import { type PageRef, pagesFromSource } from '../document/pageRef';
import { t } from '../i18n';
import { readOutline } from '../links/readOutline';
import { pagesInRange } from '../pages/combining/fileRange';
import type { PDFDocument } from '../pdf/pdflib';
import { keptEncryption } from '../protection/keptEncryption';
import type { DocumentSecurity } from '../protection/security';
import { type BuildOptions, type BuildResult, tellStep } from './build';
import { buildOpened } from './buildPdf';
import { type CombineGroup, combinedBookmarks } from './combinedBookmarks';
import { openSource, readySources } from './openSources';

export interface CombineFile {
  /** As the user knows it, and as its bookmark names it. */
  name: string;
  bytes: Uint8Array;
  password?: string;
  /** As typed; all pages when it is blank. */
  range?: string;
  /** Its subfolder: see `combinedBookmarks`. */
  folder?: string;
}

export interface CombineOptions extends Pick<BuildOptions, 'onStep'> {
  /** A bookmark for each file, with the file's own below. Otherwise the bookmarks of the files follow each other. */
  bookmarks?: boolean;
  keepExtension?: boolean;
  title?: string;
  /** The answer names the first protected file: the new document is open to all. */
  tellProtection?: boolean;
}

export interface Combined extends Pick<BuildResult, 'bytes' | 'signaturesRemoved' | 'hiddenLayers'> {
  pages: number;
  protection?: { name: string; security: DocumentSecurity } | undefined;
}

/** Makes one new PDF of many files, in their order. A page calls `combineInWorker`, since this doesn't pause. */
export async function combineFiles(
  files: readonly CombineFile[],
  { bookmarks, keepExtension, title = t('Fusion'), tellProtection, onStep }: CombineOptions = {},
): Promise<Combined> {
  const pages: PageRef[] = [];
  const groups: CombineGroup[] = [];
  const docs = new Map<string, PDFDocument>();
  let protection: Combined['protection'];
  for (const [index, file] of files.entries()) {
    tellStep(onStep, `lecture du fichier ${index + 1}/${files.length}`);
    const id = `f${index}`;
    const doc = await open(id, file);
    docs.set(id, doc);
    if (tellProtection && !protection) protection = await protectionOf(file);
    const kept = pagesInRange(file, pagesFromSource(id, doc.getPageCount()));
    pages.push(...kept);
    const items = bookmarks ? readOutline(doc) : [];
    groups.push({
      name: file.name,
      firstPageId: kept[0]?.id ?? null,
      children: bookmarksFromOutlines([{ sourceId: id, items }], kept),
      folder: file.folder,
    });
  }
  if (pages.length === 0) throw new Error(t('Aucune page à combiner.'));

  const byId = <Value>(read: (file: CombineFile) => Value) =>
    new Map(Array.from(docs.keys(), (id, index) => [id, read(files[index] as CombineFile)]));
  const sources = byId(file => file.bytes);
  readySources(docs, undefined, pages);
  const { bytes, signaturesRemoved, hiddenLayers } = await buildOpened(docs, sources, pages, {
    title,
    isJoined: true,
    extras: { ...EMPTY_EXTRAS, ...(bookmarks && { outline: combinedBookmarks([], groups, keepExtension) }) },
    names: byId(file => file.name),
    onStep,
  });
  return { bytes, signaturesRemoved, ...(hiddenLayers && { hiddenLayers }), pages: pages.length, protection };
}

async function protectionOf({ name, bytes, password }: CombineFile) {
  const security = await keptEncryption(bytes, password);
  return security ? { name, security } : undefined;
}

async function open(id: string, { name, bytes, password }: CombineFile) {
  try {
    return await openSource(id, bytes, password);
  } catch (error) {
    const reason = reasonOf(error);
    throw new Error(t('« {name} » ne peut pas être ouvert : {error}', { name, error: reason }), { cause: error });
  }
}
