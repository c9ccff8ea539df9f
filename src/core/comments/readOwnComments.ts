import { isRecord, parseJson } from '../../shared/json';
import { annotations } from '../pdf/annotations';
import { objectId, textAt } from '../pdf/objects';
import type { PDFPage } from '../pdf/pdflib';
import type { Annotation } from './annotation';

/**
 * The comments that the editor has written, from their private copies, and the ids of the annotations that stand for
 * them. One whose copy is damaged is not among them, nor are its replies: they stay in the file as they are.
 */
export function readOwnComments(page: PDFPage): { comments: Annotation[]; annotationIds: string[] } {
  const stored = annotations(page).flatMap(({ ref, dict }) => {
    const data = ref && parseJson(textAt(dict, 'OPdfData'));
    return ref && isRecord(data) ? [{ ref, dict, data }] : [];
  });
  const comments = stored.flatMap(({ data }) => (isComment(data) ? data : []));
  const ids = new Set<unknown>(comments.map(comment => comment.id));
  const taken = stored.filter(({ data }) => isComment(data) || ids.has(data.reply));
  return { comments, annotationIds: taken.map(({ ref }) => objectId(ref)) };
}

const isComment = (data: object): data is Annotation =>
  'id' in data &&
  typeof data.id === 'string' &&
  'kind' in data &&
  typeof data.kind === 'string' &&
  'color' in data &&
  Array.isArray(data.color) &&
  !('reply' in data);
