import { lazy } from 'react';
import { FORMAT_TOOLS } from '../../state/tools';
import type { Feature } from '../../window/feature';
import { followTraces } from './creation/traceShape';

export const commentsFeature: Feature = {
  layers: { annotation: lazy(() => import('./CommentLayer')) },
  tools: [...FORMAT_TOOLS, 'textAnnotation', 'vertexHammer', 'inkEraser'],
  start: followTraces,
};
