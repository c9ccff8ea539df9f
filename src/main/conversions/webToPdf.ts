import type { WebPdf, WebPdfOptions, WebSource } from '../../core/creation/webPages';
import { webPageLayout } from '../../core/creation/webSheet';
import type { PrintedWebPage, Shell } from '../shell/shell';
import { fromWebSource, type WebStart } from './webAddress';

export type PrintWebPage = Shell['printWebPage'];

const LIMIT_MS = 60_000;

export async function webToPdf(
  print: PrintWebPage,
  source: WebSource,
  options: WebPdfOptions,
  signal?: AbortSignal,
): Promise<WebPdf> {
  if (source.kind !== 'html')
    return fromWebSource(source, async start => {
      const { pdf } = await renderAddress(print, start, options, signal);
      return { bytes: pdf, leftOut: [...(start.leftOut ?? [])] };
    });
  const html = typeof source.html === 'string' ? source.html : new TextDecoder().decode(source.html);
  const page = { html, waitMs: 300, limitMs: LIMIT_MS, signal };
  return { bytes: (await print(page, content => webPageLayout(options, content))).pdf };
}

export const renderAddress = (
  print: PrintWebPage,
  start: WebStart,
  options: WebPdfOptions,
  signal?: AbortSignal,
): Promise<PrintedWebPage> =>
  print({ ...start, waitMs: 1500, limitMs: LIMIT_MS, signal }, content => webPageLayout(options, content));
