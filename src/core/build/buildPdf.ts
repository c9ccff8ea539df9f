import { spokenLanguage } from '../accessibility/spokenLanguage';
import { picturesInFiles } from '../addedObjects/file/picturesInFiles';
import { writtenTexts } from '../addedObjects/takenLayer';
import { readPortfolio } from '../attachments/readPortfolio';
import { createCommentStreams, streamsInFiles } from '../comments/file/commentStreams';
import { shownTexts } from '../comments/text/shownTexts';
import { decorationTexts } from '../decorations/decorationTexts';
import { createLayerWriter } from '../decorations/layerWriter';
import { overlaysOf } from '../decorations/overlays';
import { createOverlayWriter } from '../decorations/overlayWriter';
import { type DocumentInfo, EMPTY_EXTRAS } from '../document/extras';
import { noLosses } from '../document/losses';
import { type PageRef, sourceIdsOf } from '../document/pageRef';
import { t } from '../i18n';
import { findLayer } from '../layers/findLayer';
import { pdfaPartOf, STANDARD_INFO, versionOf } from '../metadata/standard';
import { readInfo } from '../metadata/storedInfo';
import { ocrDocumentLanguage } from '../ocr/languages/ocrLanguages';
import { borrowingContext } from '../pdf/borrowingContext';
import { emptyDocument } from '../pdf/emptyDocument';
import { deleteEntries, nameAt, setEntry } from '../pdf/objects';
import type { PDFDocument } from '../pdf/pdflib';
import { DEFAULT_PDF_VERSION, FIRST_WITH_OBJECT_STREAMS, isPdfVersion } from '../pdf/version';
import { saveProtected } from '../protection/saveProtected';
import { isProtected } from '../protection/security';
import { DEFAULT_REDACTION_STYLE } from '../redaction/coverStyle';
import { coverTexts } from '../redaction/covers';
import { tagsContent } from '../structure/mergeStructure';
import { createFontsFor } from '../systemFonts/fontsFor';
import { foreignLetters } from '../systemFonts/foreignLetters';
import { letterFonts } from '../systemFonts/systemFonts';
import { type Build, type BuildOptions, type BuildResult, type BuildSource, type Sources, tellStep } from './build';
import { copySources } from './copySources';
import type { Shares } from './createShares';
import { DOCUMENT_STAGES } from './documentStages';
import { FINISHING_STAGES } from './finishingStages';
import { nothingLost } from './nothingLost';
import { type OpenedFiles, openSources } from './openSources';
import { PAGE_STAGES } from './pageStages';
import { planDecorations } from './planDecorations';
import { withOwnLayers } from './withOwnLayers';

/**
 * Writes a new PDF of the pages: every save, print, export and batch goes through here. It changes none of its inputs,
 * and gives the whole file or fails. A page calls `buildInWorker`, since this doesn't pause.
 */
export async function buildPdfDetailed(
  files: Sources,
  records: readonly PageRef[],
  options: BuildOptions = {},
): Promise<BuildResult> {
  const step = (text: string) => tellStep(options.onStep, text);
  step(`début (${records.length} page(s), ${files.size} fichier(s) source)`);
  return buildOpened(await openSources(files, records, options, step), files, records, options);
}

/** Builds a PDF from files that are open already. They stay as they are, and can be used again. */
export async function buildOpened(
  docs: OpenedFiles,
  files: Sources,
  records: readonly PageRef[],
  options: BuildOptions,
  shares?: ReadonlyMap<string, Shares>,
  onFinished?: (build: Build, version: string) => void,
): Promise<BuildResult> {
  const build = await finishBuild(docs, files, records, options, shares);
  build.step('nettoyage et écriture du fichier');
  const { out, extras, result } = build;
  const version = settleVersion(build);
  onFinished?.(build, version);
  // A file that keeps to a standard is open to everybody, and nothing comes into it after its check.
  const isStandard = !!(options.pdfa || options.standard);
  const security = isStandard ? null : extras.security;
  const protection = { security, passwords: [...(options.passwords?.values() ?? [])] };
  const write = () => saveProtected(out, protection, version);
  if (options.thumbnails && !isStandard && !isProtected(security)) await renewThumbnails(build, write);
  const bytes = await write();
  if (!options.isForWeb) return { ...result, bytes };
  options.onProgress?.(0, 1, 'web');
  const { forWeb } = await import('../pdf/linearizePdf');
  return { ...result, ...(await forWeb(bytes, protection)) };
}

/** Thumbnails show the pages as the new file has them, so that nothing is seen there which was removed or hidden. */
async function renewThumbnails({ out, options, result, step }: Build, write: () => Promise<Uint8Array>) {
  step('vignettes des pages');
  const { embedThumbnails, removeThumbnails } = await import('../thumbnails/pageThumbnails');
  removeThumbnails(out);
  result.thumbnails = 0;
  if (options.thumbnails === 'remove') return;
  const onProgress = (done: number, total: number) => options.onProgress?.(done, total, 'thumbnails');
  const drawn = options.drawThumbnails?.(await write(), onProgress);
  // Readers draw those pages themselves.
  const images = await drawn?.catch(error => step(`vignettes impossibles : ${error}`));
  result.thumbnails = embedThumbnails(out, images ?? []);
}

/** The document that a build would write, for those who only want to know what is in it. */
export async function buildUnwritten(files: Sources, records: readonly PageRef[], options: BuildOptions) {
  const step = (text: string) => tellStep(options.onStep, text);
  const { out } = await finishBuild(await openSources(files, records, options, step), files, records, options);
  // The fonts of new text are not there yet.
  await out.flush();
  return out;
}

async function finishBuild(
  docs: OpenedFiles,
  files: Sources,
  records: readonly PageRef[],
  options: BuildOptions,
  shares?: ReadonlyMap<string, Shares>,
): Promise<Build> {
  const own = await withOwnLayers(docs, records, options);
  const build = await start(docs, files, own.records, { ...options, binaries: own.binaries }, shares);
  for (const [index, placed] of build.pages.entries()) {
    build.step(`page ${index + 1}/${records.length}`);
    options.onProgress?.(index, records.length);
    for (const stage of PAGE_STAGES) await stage(placed, build);
  }
  await Promise.all(build.packing);
  for (const stage of [...DOCUMENT_STAGES, ...FINISHING_STAGES]) await stage(build);
  return build;
}

export const buildPdf = async (files: Sources, records: readonly PageRef[], options?: BuildOptions) =>
  (await buildPdfDetailed(files, records, options)).bytes;

async function start(
  docs: OpenedFiles,
  files: Sources,
  records: readonly PageRef[],
  options: BuildOptions,
  shares?: ReadonlyMap<string, Shares>,
): Promise<Build> {
  const step = (text: string) => tellStep(options.onStep, text);
  if (records.length === 0) throw new Error(t('Un document sans page ne peut pas être enregistré.'));

  const [only, ...others] = docs.values();
  const lender = shares && others.length === 0 ? only : undefined;
  const out = emptyDocument(lender && borrowingContext(lender.context));
  const isForReading = !!options.pdfa && pdfaPartOf(options.pdfa.level).conformance === 'A';
  // The tags that all files bring are better than ours.
  const lacksTags =
    (isForReading || options.extras?.needsTags) &&
    (options.dropsTags || sourceIdsOf(records, docs.keys()).some(id => !tagsContent(docs.get(id) as PDFDocument)));
  const tagging = lacksTags || options.extras?.tagging;
  const { sources, pages } = await copySources(out, docs, records, options, step, tagging, shares);
  const [main] = [...files.keys()].flatMap(id => sources.find(source => source.id === id) ?? []) as [BuildSource];
  const infoBefore = infoOnce(main.copy.source, files.get(main.id) as Uint8Array);
  const given = options.extras ?? { ...EMPTY_EXTRAS, info: infoBefore, portfolio: readPortfolio(main.copy) };
  const extras = lacksTags ? { ...given, tagging } : given;
  const { date = new Date() } = options;
  const info = {
    ...extras.info,
    title: options.newTitle || extras.info.title || options.title || '',
    language:
      (extras.info.language ?? infoBefore.language) ||
      (isForReading ? ocrDocumentLanguage(spokenLanguage(docs, records) ?? '') : undefined),
  };
  const losses = noLosses();
  const decorations = await planDecorations({ pages, main, options, extras, info, date, losses });
  const { cutHeaders } = decorations;
  const result = { ...nothingLost(), ...(cutHeaders.length && { cutHeaders }) };
  const texts = [
    ...shownTexts(records),
    ...writtenTexts(pages.flatMap(placed => (decorations.keepsLayer(placed) ? [] : placed.record))),
    ...decorationTexts(extras, info),
    ...coverTexts(records, extras.redactionStyle ?? DEFAULT_REDACTION_STYLE),
  ];
  const fonts = await letterFonts(foreignLetters(texts));
  const refs = new Map(pages.map(({ record, page }) => [record.id, page.ref]));
  const fontsFor = await createFontsFor(out, fonts, letter => result.missingLetters.add(letter));
  const copies = new Map(sources.map(({ id, copy }) => [id, copy]));
  const inFiles = new Map([...streamsInFiles(out, pages), ...picturesInFiles(out, copies, records)]);
  const commentStreams = createCommentStreams(out, inFiles, options.binaries);
  const layerSources = sources.map(({ id, copy }) => ({ copy, edits: extras.layerEdits?.[id] }));
  return {
    out,
    options,
    extras,
    date,
    step,
    pages,
    sources,
    main,
    infoBefore,
    info,
    decorations,
    fontsFor,
    commentStreams,
    layer: createLayerWriter({
      out,
      fontsFor,
      pictureOf: commentStreams.picture,
      onLost: () => void result.lostBinaries++,
    }),
    overlays: await createOverlayWriter(out, overlaysOf(extras), name => findLayer(layerSources, name)),
    finalLayers: [],
    packing: [],
    losses,
    places: { pageRefOf: pageId => refs.get(pageId), destKeyOf: () => undefined, attachmentKeys: new Map() },
    result,
  };
}

const infos = new WeakMap<PDFDocument, DocumentInfo>();

/** What an opened file says of itself, read once for all that is made of it. */
function infoOnce(source: PDFDocument, bytes: Uint8Array) {
  const info = infos.get(source) ?? readInfo(source, bytes);
  infos.set(source, info);
  return info;
}

/** Gives that of the header. Unless the user has chosen it, the catalogue names a later one that a file needs. */
function settleVersion({ out, sources, info, infoBefore, options, result }: Build): string {
  const { pdfa, standard } = options;
  if (pdfa || standard) deleteEntries(out.catalog, 'Version');
  if (pdfa) return versionOf(pdfa.level);
  if (standard) return STANDARD_INFO[standard.standard].pdf;
  // PDF/UA-1 builds on PDF 1.7, and asks for tags that this knows.
  const isAccessible = result.isUndeclared === false;
  const allowed = (version: string) => (isAccessible && version > '1.7' ? '1.7' : version);
  const header = allowed(isPdfVersion(info.pdfVersion) ? info.pdfVersion : DEFAULT_PDF_VERSION);
  const needed = sources
    .flatMap(({ copy }) => [copy.source.context.header.getVersionString(), nameAt(copy.catalog, 'Version')])
    .filter(isPdfVersion)
    .map(allowed)
    .sort()
    .at(-1);
  const isChosen = header === info.pdfVersion && header !== infoBefore.pdfVersion;
  if (isChosen || isAccessible) deleteEntries(out.catalog, 'Version');
  if (!isChosen && needed && needed > header) setEntry(out.catalog, 'Version', needed);
  const mayRise = options.reduce && !isChosen && header < FIRST_WITH_OBJECT_STREAMS;
  return mayRise ? FIRST_WITH_OBJECT_STREAMS : header;
}
