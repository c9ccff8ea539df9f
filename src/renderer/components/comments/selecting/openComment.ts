import type { Annotation } from '../../../../core/comments/annotation';
import { requestEdit } from '../../../state/comments/comments';
import type { AppWindow } from '../../../window/appWindow';
import { openNoteFile } from '../typing/noteFile';

/** What a double-click does: it opens the file of a note, and the text of all others. */
export const openComment = (app: AppWindow, pageId: string, comment: Annotation) =>
  comment.kind === 'note' && comment.attachment ? openNoteFile(app, comment) : requestEdit(app, pageId, comment.id);
