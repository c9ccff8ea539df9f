import type { conversionMembers } from '../../bridge/conversions';
import { type PageHandlers, tellPage } from '../shell/serve';
import type { Shell, View } from '../shell/shell';
import { webSiteToPdf } from './webSiteToPdf';
import { webToPdf } from './webToPdf';

type WebMembers = Pick<typeof conversionMembers, 'webToPdf' | 'webSiteToPdf' | 'webStop'>;

export function createWebHandlers({ printWebPage }: Pick<Shell, 'printWebPage'>): PageHandlers<WebMembers> {
  /** Of the site that each tab has converted last. */
  const stops = new WeakMap<View, AbortController>();
  return {
    webToPdf: ({ signal }, source, options) => webToPdf(printWebPage, source, options, signal),
    webSiteToPdf({ view, signal }, source, options) {
      const stop = new AbortController();
      stops.set(view, stop);
      const tell = (converted: number, found: number) => tellPage(view, 'onWebProgress', converted, found);
      return webSiteToPdf(printWebPage, source, options, tell, AbortSignal.any([signal, stop.signal]));
    },
    webStop: ({ view }) => stops.get(view)?.abort(),
  };
}
