import type { WebPdfOptions, WebSiteResult, WebSource } from '../../core/creation/webPages';
import { clamp } from '../../shared/clamp';
import { fileName } from '../../shared/fileName';
import { pathOfAddress } from '../../shared/serverOf';
import { t } from '../i18n';
import { fromWebSource, type WebStart } from './webAddress';
import { type PrintWebPage, renderAddress } from './webToPdf';

const NO_PAGE = /\.(?:pdf|zip|jpe?g|png|gif|docx?|xlsx?|pptx?|mp[34])$/i;

/**
 * Converts the page and those that it leads to, the nearest first. One that fails is left out. The signal ends it with the
 * pages that there are.
 */
export async function webSiteToPdf(
  print: PrintWebPage,
  source: WebSource,
  options: WebPdfOptions,
  onProgress: (converted: number, found: number) => void,
  signal: AbortSignal,
): Promise<WebSiteResult> {
  if (source.kind === 'html') {
    throw new Error(t('Plusieurs niveaux de liens : adresse web ou fichier HTML attendu'));
  }
  return fromWebSource(source, first => convertFrom(first, print, options, onProgress, signal));
}

async function convertFrom(
  first: WebStart,
  print: PrintWebPage,
  options: WebPdfOptions,
  onProgress: (converted: number, found: number) => void,
  signal: AbortSignal,
): Promise<WebSiteResult> {
  const levels = clamp(options.levels ?? 0, 0, 3);
  const maxPages = clamp(options.maxPages ?? 30, 1, 200);
  const start = new URL(first.address);

  function isOfSite(link: string) {
    if (!URL.canParse(link)) return false;
    const { protocol, origin, pathname } = new URL(link);
    if (protocol !== start.protocol || NO_PAGE.test(pathname)) return false;
    return options.sameSite === false || origin === start.origin;
  }
  const seen = new Set([pageKey(start.href)]);
  const queue = [{ from: first, level: 0 }];
  const pages: WebSiteResult['pages'] = [];
  for (let next = queue.shift(); next; next = queue.shift()) {
    if (signal.aborted || pages.length >= maxPages) return { pages, stopped: true };
    const { from, level } = next;
    const { address } = from;
    const page = await renderAddress(print, from, options, signal).catch(failure => {
      // Without its first page, a site leads nowhere.
      if (level === 0 && !signal.aborted) throw failure;
      return null;
    });
    if (signal.aborted && !page) return { pages, stopped: true };
    if (page) pages.push({ title: page.title || nameOf(address), url: address, bytes: page.pdf });
    for (const link of (level < levels && page?.links.map(pageKey)) || []) {
      if (seen.has(link) || !isOfSite(link)) continue;
      const from = await first.follow(link).catch(() => undefined);
      if (!from) continue;
      seen.add(link);
      queue.push({ from, level: level + 1 });
    }
    onProgress(pages.length, Math.min(maxPages, pages.length + queue.length));
  }
  return { pages, stopped: false };
}

/** For a page without a title. */
const nameOf = (address: string) => (/^file:/i.test(address) ? fileName(pathOfAddress(address)) : address);

/** Places of one page have the same. */
export const pageKey = (address: string) => address.replace(/#.*/s, '');
