import type { PDFDocument } from '../../pdf/pdflib';
import { finishStructure } from '../../structure/finishStructure';
import { contentStyles } from './contentStyles';
import { markedPlaces } from './markedPlaces';
import { readTagTree } from './readTagTree';
import { searchContent } from './searchContent';
import { listTree, type TagQuestion } from './tagQuestion';

/** What `doc` tells, as a list. */
export function answerTags(doc: PDFDocument, question: TagQuestion): readonly unknown[] {
  switch (question.kind) {
    case 'tree':
      // A damaged one is read as a change would leave it.
      finishStructure(doc);
      return listTree(readTagTree(doc));
    case 'styles':
      return [...contentStyles(doc)];
    case 'search':
      return [searchContent(doc, question.what)];
    case 'places':
      return markedPlaces(doc.getPage(0));
  }
}
