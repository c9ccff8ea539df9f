import type { ListedComment } from '../../../core/comments/commentList';
import { annotationBounds } from '../../../core/comments/shape/bounds';
import { selectComment } from '../../state/comments/comments';
import { selection } from '../../state/selection';
import { chooseTool } from '../../state/tools';
import { isInView, viewer } from '../../state/viewer/viewer';
import type { AppWindow } from '../../window/appWindow';

/** Selects a comment and goes there, unless the user has just come from it. */
export function showComment(app: AppWindow, { pageId, index, annotation }: ListedComment) {
  const isSelected = app.get(selection).comment?.annotationId === annotation.id;
  const isThere = isInView(app, index);
  chooseTool(app, 'select');
  selectComment(app, { pageId, annotationId: annotation.id });
  if (!isSelected || !isThere) viewer(app)?.scrollToRect(index, annotationBounds(annotation));
}
