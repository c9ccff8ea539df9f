import type { Annotation } from '../../../core/comments/annotation';
import type { PageRef } from '../../../core/document/pageRef';
import { derive } from '../../window/slices';
import type { Selecting } from '../editUi';
import { type CommentSelection, selection } from '../selection';
import { type ToolSettings, toolSettings, toolUsed } from '../tools';
import { typeApart } from '../typing/commentTyping';
import { authorState } from './author';
import { inAuthorColor } from './commentPrefs';
import { addComment, requestEdit, selectComment, type TextEditor } from './comments';

/** For the layers whose content can be commented on. */
export interface AnnotationUi extends Selecting<CommentSelection> {
  settings: ToolSettings;
  author: string;
  toolUsed(): void;
  /** A comment in the colours of its kind; where each author has one of his own, it takes that. */
  add(page: PageRef, comment: Annotation): void;
  /** Adds a comment whose text is still to be typed, in a field of the layer's own. */
  type(page: PageRef, comment: Annotation): TextEditor | null;
  /** Opens a comment's note for writing. */
  requestEdit(pageId: string, commentId: string): void;
}

export const annotationUi = derive(
  app => [app, app.get(toolSettings), app.get(selection).comment, app.get(authorState).author],
  (app, settings, selected, author): AnnotationUi => {
    const inColor = (comment: Annotation) => inAuthorColor(comment, author);
    return {
      settings,
      selected,
      author,
      select: comment => selectComment(app, comment),
      toolUsed: () => toolUsed(app),
      add: (page, comment) => addComment(app, page.id, inColor(comment)),
      type: (page, comment) => typeApart(app, page.id, inColor(comment)),
      requestEdit: (pageId, commentId) => requestEdit(app, pageId, commentId),
    };
  },
);
