import { lazy } from 'react';
import { STAMP_PRESETS } from '../../../core/comments/stampPresets';
import { t } from '../../i18n';
import { FORMAT_TOOLS } from '../../state/tools';
import type { Feature } from '../../window/feature';
import { defineSlice } from '../../window/slices';
import { followTraces } from './creation/traceShape';

export const commentsFeature: Feature = {
  layers: { annotation: lazy(() => import('./CommentLayer')) },
  tools: [...FORMAT_TOOLS, 'textAnnotation', 'stamp', 'vertexHammer', 'inkEraser'],
  ribbon: defineSlice({ standardStamps: () => STAMP_PRESETS.map(stamp => ({ ...stamp, label: t(stamp.label) })) }),
  start: followTraces,
};
