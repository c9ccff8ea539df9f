import type { WebPdfOptions, WebSource } from '../../core/creation/webPages';
import { printableWidth, webPageLayout, webSheetLayout } from '../../core/creation/webSheet';
import type { PrintedWebPage, Shell } from '../shell/shell';
import { type WebStart, webStart } from './webAddress';

export type PrintWebPage = Shell['printWebPage'];

/** In CSS pixels. */
const WINDOW = { width: 1100, height: 1400 };
const LIMIT_MS = 60_000;

export const webToPdf = async (
  print: PrintWebPage,
  source: WebSource,
  options: WebPdfOptions,
  signal?: AbortSignal,
): Promise<Uint8Array> => (await renderPage(print, source, options, signal)).pdf;

async function renderPage(print: PrintWebPage, source: WebSource, options: WebPdfOptions, signal?: AbortSignal) {
  if (source.kind !== 'html') return renderAddress(print, await webStart(source), options, signal);
  // A text has no width that it was made for: on a wider window, its letters would be shrunk to fit the sheet.
  const window = { ...WINDOW, width: Math.floor(printableWidth(webSheetLayout(options))) };
  const html = typeof source.html === 'string' ? source.html : new TextDecoder().decode(source.html);
  return print({ html, window, waitMs: 300, limitMs: LIMIT_MS, signal }, content => webPageLayout(options, content));
}

export const renderAddress = (
  print: PrintWebPage,
  { address, mayLoad }: WebStart,
  options: WebPdfOptions,
  signal?: AbortSignal,
): Promise<PrintedWebPage> =>
  print({ address, mayLoad, window: WINDOW, waitMs: 1500, limitMs: LIMIT_MS, signal }, content =>
    webPageLayout(options, content),
  );
