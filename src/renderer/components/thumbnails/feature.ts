import { togglePanel } from '../../state/frame/panels';
import type { Feature } from '../../window/feature';
import { ThumbnailsHost } from './ThumbnailsHost';

export const thumbnailsFeature: Feature = {
  commands: { togglePages: app => togglePanel(app, 'pages') },
  panels: { pages: ThumbnailsHost },
};
