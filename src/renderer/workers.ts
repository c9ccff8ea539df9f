// What the workers do. Each row loads the functions that `startWorker` calls by the name of the row, and nothing else.

import type { BuildPage } from './pdf/building/buildMessages';
import type { CheckPage } from './pdf/conformance/fileChecker';
import type { ExportPage } from './pdf/exporting/writers';
import type { SearchPage } from './pdf/fileSearch/fileReader';
import type { IndexPage } from './pdf/fileSearch/indexKeeper';
import type { SheetPage } from './pdf/printing/keptSheetMaker';
import type { PageSide } from './pdf/workers/workerMessages';

export const WORKERS = {
  /** Writes answers of forms for their pictures on the screen. */
  answers: async () => {
    const { answersAlone } = await import('../core/forms/answers/answersAlone');
    return { answersAlone };
  },
  attachedPdfs: async (page: PageSide) => (await import('./pdf/batch/attachedReader')).createAttachedReader(page),
  /** Builds documents, and answers what is asked of a file. */
  build: async (page: PageSide<BuildPage>) => (await import('./pdf/building/builder')).createBuilder(page),
  /** Scales and encodes pictures. */
  codec: async () => (await import('./pdf/pictures/imageCodec')).imageCodec,
  commentFiles: async () => (await import('./components/comments/exchange/commentFiles')).commentFiles,
  comparison: async () => (await import('./pdf/comparison/comparer')).createComparer(),
  /** Compares pictures of pages. */
  comparedPictures: async () => (await import('./pdf/comparison/report/pageComparer')).pageComparer,
  comparisonReport: async () => (await import('./pdf/comparison/report/reportWriter')).createReportWriter(),
  /** Makes PDFs of other files. */
  creation: async (page: PageSide) => (await import('./pdf/creation/creators')).createCreator(page),
  /** Checks a file by the standards. */
  conformance: async (page: PageSide<CheckPage>) =>
    (await import('./pdf/conformance/fileChecker')).createFileChecker(page),
  /** Draws the pages of one file. */
  drawing: async () => (await import('./pdf/printing/sheetDrawer')).sheetDrawer,
  /** Reads the pages that are being edited, and makes their previews. */
  editing: async ({ files }: PageSide) =>
    (await import('./pdf/editing/createEditedPageReader')).createEditedPageReader(files),
  /** Reads pages beside the worker of an export. */
  exportedPages: async () => (await import('./pdf/exporting/reading/sharedReader')).createSharedReader(),
  /** Makes files of other formats of a PDF. */
  exports: async (page: PageSide<ExportPage>) => (await import('./pdf/exporting/writers')).createExporter(page),
  /** Searches files, and reads them for an index. */
  fileSearch: async (page: PageSide<SearchPage>) =>
    (await import('./pdf/fileSearch/fileReader')).createFileReader(page),
  /** Tells what the files are that are to be combined. */
  fileFacts: async (page: PageSide) => (await import('./components/files/incoming/fileFacts')).createFactsReader(page),
  /** Reads the texts of a long document for its search. */
  fileTexts: async () => (await import('./pdf/reading/fileTexts/textReader')).createTextReader(),
  /** Collects the answers of many forms. */
  formData: async () => (await import('./components/forms/data/answerCollector')).createAnswerCollector(),
  /** Cuts a signature out of its photograph. */
  ink: async () => {
    const { inkOf } = await import('./components/signing/handwritten/inkOf');
    return { inkOf };
  },
  /** Writes a compact copy. */
  mrc: async () => (await import('./pdf/mrc/writeCopy')).createCopyWriter(),
  /** Reads one file that is to get Bates numbers. */
  numberedFile: async (page: PageSide) => (await import('./pdf/bates/numberedReader')).createNumberedReader(page),
  /** Packs streams beside a build. */
  packing: async () => {
    const { pack } = await import('./pdf/building/packInTurn');
    return { pack };
  },
  /** Finds paragraphs with a text. */
  paragraphs: async () => (await import('./components/advancedEditor/changes/paragraphFinder')).createParagraphFinder(),
  /** Recognises texts. */
  recognition: async () => (await import('./pdf/ocr/pageReader')).pageReader,
  /** Has the text indexes in its memory. */
  searchIndexes: async (page: PageSide<IndexPage>) =>
    (await import('./pdf/fileSearch/indexKeeper')).createIndexKeeper(page),
  /**
   * One for all tabs gives the verdicts on words: a dictionary takes a third of a second to load, and some 20 MB. A page may
   * also have a `speller` to itself, for suggestions or to try a dictionary.
   */
  sharedSpeller: async () => {
    const { holdLock, spellKeeper } = await import('./text/spelling/spellKeeper');
    await holdLock();
    return spellKeeper;
  },
  speller: async () => (await import('./text/spelling/spellKeeper')).spellKeeper,
  /** Lays out one document for its print. */
  sheets: async (page: PageSide<SheetPage>) =>
    (await import('./pdf/printing/keptSheetMaker')).createKeptSheetMaker(page),
  /** Makes a small picture of a photograph. */
  shrink: async () => {
    const { shrink } = await import('./pdf/pictures/shrink');
    return { shrink };
  },
  /** Reads texts whose words are to be checked. */
  spellingTexts: async () => (await import('./components/spelling/check/textReader')).createTextReader(),
  /** Builds one table of contents. */
  toc: async () => {
    const { buildToc } = await import('../core/pages/toc/buildToc');
    return { buildToc };
  },
  /** Draws pages without their texts, for Word files at the exact layout. */
  wordForm: async () => (await import('./pdf/exporting/wordForm/wordFormDrawer')).wordFormDrawer,
};
