import type { conversionMembers } from '../../bridge/conversions';
import { type PageHandlers, tellPage } from '../shell/serve';
import type { Shell, View } from '../shell/shell';
import { webSiteToPdf } from './webSiteToPdf';
import { webToPdf } from './webToPdf';

type WebMembers = Pick<typeof conversionMembers, 'webToPdf' | 'webSiteToPdf' | 'webStop'>;

export function createWebHandlers({ printWebPage }: Pick<Shell, 'printWebPage'>): PageHandlers<WebMembers> {
  /** The tabs that want no further page of their site. */
  const stopped = new WeakSet<View>();
  return {
    webToPdf: ({ signal }, source, options) => webToPdf(printWebPage, source, options, signal),
    webSiteToPdf({ view, signal }, source, options) {
      stopped.delete(view);
      return webSiteToPdf(printWebPage, source, options, {
        onProgress: (converted, found) => tellPage(view, 'onWebProgress', converted, found),
        isStopped: () => stopped.has(view) || signal.aborted,
        signal,
      });
    },
    webStop: ({ view }) => void stopped.add(view),
  };
}
