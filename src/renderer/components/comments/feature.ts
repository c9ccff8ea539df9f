/*
 * Joins what `besidePage` brings with an annotation layer, imported when it is first drawn.
 */
import { lazy } from 'react';
import type { Feature } from '../../window/feature';
import { besidePage, loadPanelAhead } from './besidePage';

export const commentsFeature: Feature = {
  ...besidePage,
  layers: { annotation: lazy(() => import('./CommentLayer')) },
  start: loadPanelAhead,
};
