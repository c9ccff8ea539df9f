import { lazy } from 'react';
import { allOff } from '../../../shared/signal';
import { removeComment } from '../../state/comments';
import { selection } from '../../state/selection';
import { FORMAT_TOOLS } from '../../state/tools';
import type { AppWindow } from '../../window/appWindow';
import type { Feature } from '../../window/feature';
import { besidePage, loadPanelAhead } from './besidePage';
import { followTraces } from './creation/traceShape';

function deleteSelectedComment(app: AppWindow) {
  const { comment } = app.get(selection);
  if (comment) removeComment(app, comment);
}

export const commentsFeature: Feature = {
  ...besidePage,
  layers: { annotation: lazy(() => import('./CommentLayer')) },
  tools: [...FORMAT_TOOLS, 'textAnnotation', 'stamp', 'vertexHammer', 'inkEraser'],
  deletions: { comment: deleteSelectedComment },
  start: app => allOff(followTraces(app), loadPanelAhead(app)),
};
