import { frameFeature } from './components/frame/feature';
import { selectionFeature } from './components/selection/feature';
import { themesFeature } from './components/themes/feature';
import { viewerFeature } from './components/viewer/feature';
import type { Feature } from './window/feature';

/** Who fills the tables of commands, dialogs, layers and panels. They start in this order. */
export const FEATURES: readonly Feature[] = [themesFeature, frameFeature, viewerFeature, selectionFeature];
