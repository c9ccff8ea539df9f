import type { Feature } from '../../window/feature';
import { runClipboard } from './clipboard';

// "paste" comes with the first feature that has something to paste.
export const clipboardFeature: Feature = {
  commands: {
    copy: app => runClipboard(app, 'copy'),
    cut: app => runClipboard(app, 'cut'),
  },
};
