/*
 * Starts listening to the browser's copy event and sends the three commands to `runClipboard`.
 */
import type { Feature } from '../../window/feature';
import { followCopies, runClipboard } from './clipboard';

export const clipboardFeature: Feature = {
  start: followCopies,
  commands: {
    copy: app => runClipboard(app, 'copy'),
    cut: app => runClipboard(app, 'cut'),
    paste: app => runClipboard(app, 'paste'),
  },
};
