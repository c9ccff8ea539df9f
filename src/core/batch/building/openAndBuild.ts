import type { BuildOptions } from '../../build/build';
import { buildOpened } from '../../build/buildPdf';
import { openSource, readySources } from '../../build/openSources';
import { makeAllContent } from '../../decorations/makeAllContent';
import { shrinkForHeaderFooter } from '../../decorations/shrink/shrinkForHeaderFooter';
import type { DocumentExtras } from '../../document/extras';
import { stemOf } from '../../document/outputs';
import { type Pages, pagesAt } from '../../document/pageList';
import { sourceIdsOf } from '../../document/pageRef';
import { t } from '../../i18n';
import { openedEncryption } from '../../pdf/openPdf';
import type { PDFDocument } from '../../pdf/pdflib';
import type { KnownWords } from '../../redaction/traces/findTraces';
import { type BatchRange, batchRangePages } from '../range';
import { DOCUMENT_OPERATIONS } from './documentOperations';
import { type BuiltFile, type FileOrder, type FilePart, type FileToBuild, SOURCE } from './fileToBuild';
import { FINISHING } from './finishing';
import { openBatchFile, requireRights } from './openBatchFile';
import { PAGE_OPERATIONS } from './pageOperations';
import { toldTraces } from './toldTraces';
import { stillHidden, whatIsMissing, whatItWas } from './whatIsMissing';

type Tools = Pick<BuildOptions, 'pictures' | 'codec' | 'onStep' | 'onProgress'> &
  Pick<FileToBuild, 'numberPages'> & { knownWords?: KnownWords };

/**
 * Opens a file, does to it what one pass asks for, and writes it. Its bytes stay as they are. Null when the pages that are
 * wanted are all that it has.
 */
export async function openAndBuild(
  bytes: Uint8Array,
  password: string | undefined,
  order: FileOrder,
  tools: Tools,
): Promise<BuiltFile | null> {
  const notes: string[] = [];
  const { range, options } = order;
  const { headerFooter } = options;
  const work = await openBatchFile(order, bytes, password, async doc => {
    if (order.isDecorated) makeAllContent(doc);
    const pages = order.shrinks && headerFooter ? await shrinkForHeaderFooter(doc, headerFooter) : 0;
    if (pages) notes.push(t('{pages} page(s) réduite(s) pour l’en-tête et le pied de page', { pages }));
  });
  const pages = range ? pagesOf(work.pages, range) : work.pages;
  if (range && pages.length === work.pages.length && pages.every((page, index) => page === work.pages[index]))
    return null;
  const encryption = openedEncryption(work.docs.get(SOURCE) as PDFDocument);
  await requireRights(encryption, password, { toPdf: true, ...range, isExtract: !!range });
  return prepareAndBuild({ ...work, pages, notes, missing: [] }, order, tools);
}

function pagesOf(pages: Pages, range: BatchRange): Pages {
  const numbers = batchRangePages(range, pages.length);
  if (!numbers) throw new Error(t('pages choisies incompréhensibles (exemple : 3-7, 10-)'));
  if (numbers.length) return pagesAt(pages, numbers);
  throw new Error(t('aucune des pages choisies n’est dans ce fichier ({n} page(s))', { n: pages.length }));
}

/** The records of pages that were opened elsewhere, and what a build of them takes. */
export interface ReadPages {
  files: ReadonlyMap<string, Uint8Array>;
  pages: Pages;
  structure: FileToBuild['structure'];
  options: BuildOptions & { extras: DocumentExtras };
}

/** Does the same to a file whose pages the rendering engine has read. */
export async function buildReadPages(read: ReadPages, order: FileOrder, tools: Tools): Promise<BuiltFile> {
  const { files, pages, structure, options } = read;
  const { extras, binaries, ...build } = options;
  const docs: FileToBuild['docs'] = new Map();
  for (const id of sourceIdsOf(pages, files.keys()))
    docs.set(id, await openSource(id, files.get(id) as Uint8Array, options.passwords?.get(id)));
  const work: FileToBuild = {
    docs,
    files: new Map(files),
    pages,
    structure,
    extras,
    build,
    security: order.security ?? null,
    binaries: new Map(binaries),
    notes: [],
    missing: [],
  };
  return prepareAndBuild(work, order, tools);
}

async function prepareAndBuild(
  given: FileToBuild,
  order: FileOrder,
  { numberPages, knownWords = async words => new Set(words), ...tools }: Tools,
): Promise<BuiltFile> {
  const work = { ...given, numberPages };
  const { name, options, pass, isLast, own } = order;
  const parts: FilePart[] = [
    ...pass.pageCommands.flatMap(command => (command === 'ocr' ? [] : PAGE_OPERATIONS[command])),
    ...pass.documentCommands.map(command => DOCUMENT_OPERATIONS[command]),
    ...(isLast ? FINISHING : []),
  ];
  work.extras = {
    ...work.extras,
    security: null,
    redactionStyle: { ...own.redactionStyle, ...(options.redact?.text && { text: options.redact.text }) },
    ...(own.tagLayout && { tagLayout: true }),
  };
  for (const { prepare } of parts) await prepare(work, order);

  readySources(work.docs, work.build.formGroups);
  const built = await buildOpened(work.docs, work.files, work.pages, {
    ...work.build,
    ...tools,
    title: stemOf(name),
    extras: work.extras,
    binaries: work.binaries,
    isBeside: true,
  });
  const told = parts.flatMap(part => part.tell?.(built, order) || []);
  const missing = [
    ...work.missing,
    ...parts.flatMap(part => part.tellMissing?.(built, order) || []),
    ...whatIsMissing(built),
  ];
  // A later pass may clean it.
  const removedTexts = [...(order.removedTexts ?? []), ...built.removedTexts];
  const opened = { name, password: work.extras.security?.userPassword };
  const left = isLast ? await toldTraces({ bytes: built.bytes, removedTexts }, opened, knownWords) : [];
  const hidden = isLast ? stillHidden(built) : [];
  return {
    bytes: built.bytes,
    pageCount: work.pages.length,
    notes: [...work.notes, ...told, ...whatItWas(built, options), ...hidden, ...missing, ...left],
    missing: [...missing, ...left],
    security: work.security,
    removedTexts,
  };
}
