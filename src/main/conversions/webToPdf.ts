import type { WebPdfOptions, WebSource } from '../../core/creation/webPages';
import { webPageLayout } from '../../core/creation/webSheet';
import type { PrintedWebPage, Shell } from '../shell/shell';
import { fromWebSource, type WebStart } from './webAddress';

export type PrintWebPage = Shell['printWebPage'];

const LIMIT_MS = 60_000;

export const webToPdf = async (
  print: PrintWebPage,
  source: WebSource,
  options: WebPdfOptions,
  signal?: AbortSignal,
): Promise<Uint8Array> => (await renderPage(print, source, options, signal)).pdf;

async function renderPage(print: PrintWebPage, source: WebSource, options: WebPdfOptions, signal?: AbortSignal) {
  if (source.kind !== 'html') return fromWebSource(source, start => renderAddress(print, start, options, signal));
  const html = typeof source.html === 'string' ? source.html : new TextDecoder().decode(source.html);
  return print({ html, waitMs: 300, limitMs: LIMIT_MS, signal }, content => webPageLayout(options, content));
}

export const renderAddress = (
  print: PrintWebPage,
  start: WebStart,
  options: WebPdfOptions,
  signal?: AbortSignal,
): Promise<PrintedWebPage> =>
  print({ ...start, waitMs: 1500, limitMs: LIMIT_MS, signal }, content => webPageLayout(options, content));
