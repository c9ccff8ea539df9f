/*
 * Adds a finished drawing to its page, first filling its contents with the words under it if the
 * preferences ask for that.
 */
import type { Annotation, AnnotationKind } from '../../../../core/comments/annotation';
import { annotationBounds } from '../../../../core/comments/shape/bounds';
import { wordsUnder } from '../../../pdf/reading/pageWords';
import { commentPrefs, noteAfterDrawing } from '../../../state/comments/commentPrefs';
import { addComment, requestEdit } from '../../../state/comments/comments';
import type { AppWindow } from '../../../window/appWindow';
import type { PageFrame } from '../../kit/pageLayers/pageFrame';

const ENCLOSING: readonly AnnotationKind[] = ['rectangle', 'ellipse', 'polygon', 'cloud'];

/** With the text that it encloses and a note to write in, as the user has chosen. */
export async function addDrawing(app: AppWindow, frame: Pick<PageFrame, 'page' | 'source'>, drawn: Annotation) {
  const { shapeText, areaText } = app.get(commentPrefs);
  const isArea = drawn.kind === 'highlight';
  // Highlights go by areaText, the kinds in ENCLOSING by shapeText; any other kind gets empty
  // contents.
  const takesText = isArea ? areaText : shapeText && ENCLOSING.includes(drawn.kind);
  const contents = takesText ? await wordsUnder(frame, { quads: [annotationBounds(drawn)] }) : '';
  addComment(app, frame.page.id, { ...drawn, contents });
  // Comes after addComment, so that the comment to be edited has been handed over first.
  // Highlights are not opened for writing.
  if (noteAfterDrawing() && !isArea) requestEdit(app, frame.page.id, drawn.id);
}
