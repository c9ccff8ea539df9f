/*
 * Answers questions about a PDF document that is built in memory. `answerBuilt` picks the handler
 * by subject and gives it the document, the question and a progress callback, which only the
 * accessibility answer passes on.
 */
import type { PDFDocument } from '../../../core/pdf/pdflib';
import { savePdf } from '../../../core/pdf/savePdf';
import type { OnPage } from '../../../core/standards/inspection/inspection';
import { packList } from '../../../shared/packedList';
import type { AboutBuilt, Subject } from './buildMessages';

/**
 * Ties each handler to the question and answer of its subject: a subject added to `AboutBuilt`
 * won't compile until it has a handler here.
 */
type Answers = {
  [About in Subject]: (
    doc: PDFDocument,
    question: AboutBuilt[About]['question'],
    onPage: OnPage | undefined,
  ) => Promise<AboutBuilt[About]['answer']>;
};

/** Each answer is loaded with its first question. */
const ANSWERS: Answers = {
  async tags(doc, question) {
    const { answerTags } = await import('../../../core/accessibility/tags/answerTags');
    return packList(answerTags(doc, question));
  },
  async inventory(doc) {
    const { inventoryOf } = await import('../../../core/cleaning/inventoryOf');
    return inventoryOf(doc);
  },
  async accessibility(doc, facts, onPage) {
    const { checkAccessibility } = await import('../../../core/checker/checkAccessibility');
    const { settleAsAccessible } = await import('../../../core/standards/metadata/declareAccessible');
    // Must be through before the check, which judges the document as this call leaves it.
    await settleAsAccessible(doc);
    return checkAccessibility(doc, facts, onPage);
  },
  async figures(doc) {
    const { listFigures, structureKind } = await import('../../../core/structure/readStructure');
    const { listFileFigures } = await import('../../../core/structure/fileFigures');
    const figures = structureKind(doc) === 'editor' ? listFigures(doc) : listFileFigures(doc);
    // The document is written only if there are figures to draw from it; for an empty list,
    // `bytes` is left out.
    return figures.length ? { figures, bytes: await savePdf(doc) } : { figures };
  },
};

export const answerBuilt = <About extends Subject>(
  doc: PDFDocument,
  about: About,
  question: AboutBuilt[About]['question'],
  onPage?: OnPage,
): Promise<AboutBuilt[About]['answer']> => ANSWERS[about](doc, question, onPage);
