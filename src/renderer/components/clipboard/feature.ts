import type { Feature } from '../../window/feature';
import { runClipboard } from './clipboard';

export const clipboardFeature: Feature = {
  commands: {
    copy: app => runClipboard(app, 'copy'),
    cut: app => runClipboard(app, 'cut'),
    paste: app => runClipboard(app, 'paste'),
  },
};
