import { lazy } from 'react';
import { allOff } from '../../../shared/signal';
import { FORMAT_TOOLS } from '../../state/tools';
import type { Feature } from '../../window/feature';
import { besidePage, loadPanelAhead } from './besidePage';
import { followTraces } from './creation/traceShape';

export const commentsFeature: Feature = {
  ...besidePage,
  layers: { annotation: lazy(() => import('./CommentLayer')) },
  tools: [...FORMAT_TOOLS, 'textAnnotation', 'stamp', 'vertexHammer', 'inkEraser'],
  start: app => allOff(followTraces(app), loadPanelAhead(app)),
};
