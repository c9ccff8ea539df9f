import { accessibilityFeature } from './components/accessibility/feature';
import { documentFeature } from './components/document/feature';
import { frameFeature } from './components/frame/feature';
import { loupeFeature } from './components/loupe/feature';
import { selectionFeature } from './components/selection/feature';
import { textSelectionFeature } from './components/textSelection/feature';
import { themesFeature } from './components/themes/feature';
import { thumbnailsFeature } from './components/thumbnails/feature';
import { viewAidsFeature } from './components/viewAids/feature';
import { viewerFeature } from './components/viewer/feature';
import type { Feature } from './window/feature';

/** Who fills the tables of commands, dialogs, layers and panels. They start in this order. */
export const FEATURES: readonly Feature[] = [
  themesFeature,
  frameFeature,
  documentFeature,
  viewerFeature,
  viewAidsFeature,
  loupeFeature,
  thumbnailsFeature,
  selectionFeature,
  textSelectionFeature,
  accessibilityFeature,
];
