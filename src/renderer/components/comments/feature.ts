import { lazy } from 'react';
import { STAMP_PRESETS } from '../../../core/comments/stampPresets';
import { t } from '../../i18n';
import { removeComment } from '../../state/comments';
import { selection } from '../../state/selection';
import { FORMAT_TOOLS } from '../../state/tools';
import type { AppWindow } from '../../window/appWindow';
import type { Feature } from '../../window/feature';
import { defineSlice } from '../../window/slices';
import { followTraces } from './creation/traceShape';

function deleteSelectedComment(app: AppWindow) {
  const { comment } = app.get(selection);
  if (comment) removeComment(app, comment);
}

export const commentsFeature: Feature = {
  layers: { annotation: lazy(() => import('./CommentLayer')) },
  tools: [...FORMAT_TOOLS, 'textAnnotation', 'stamp', 'vertexHammer', 'inkEraser'],
  ribbon: defineSlice({ standardStamps: () => STAMP_PRESETS.map(stamp => ({ ...stamp, label: t(stamp.label) })) }),
  deletions: { comment: deleteSelectedComment },
  start: followTraces,
};
