/*
 * Loads the clip art panel and the code that places a dropped picture by dynamic import, the
 * latter at the first drop.
 */
import { lazy } from 'react';
import type { Feature } from '../../window/feature';
import { followPageDrops } from '../kit/pageLayers/pageDrops';
import { CLIP_ART_DRAG } from './names';

export const clipArtFeature: Feature = {
  panels: { clipart: lazy(() => import('./ClipArtHost')) },
  start: app =>
    followPageDrops(
      CLIP_ART_DRAG,
      (dragged, drop) => void import('./placeClipArt').then(({ dropClipArt }) => dropClipArt(app, dragged, drop)),
    ),
};
