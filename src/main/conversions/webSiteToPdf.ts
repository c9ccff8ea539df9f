import type { WebPdfOptions, WebSiteResult, WebSource } from '../../core/creation/webPages';
import { clamp } from '../../shared/clamp';
import { t } from '../i18n';
import { HTML_FILE, webStart } from './webAddress';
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
  const levels = clamp(options.levels ?? 0, 0, 3);
  const maxPages = clamp(options.maxPages ?? 30, 1, 200);
  const first = await webStart(source);
  const start = new URL(first.address);

  function isOfSite(link: string) {
    if (!URL.canParse(link)) return false;
    const { protocol, origin, pathname } = new URL(link);
    if (protocol !== start.protocol || NO_PAGE.test(pathname)) return false;
    if (protocol === 'file:' && !HTML_FILE.test(pathname)) return false;
    return options.sameSite === false || origin === start.origin;
  }
  const seen = new Set([pageKey(start.href)]);
  const queue = [{ address: start.href, level: 0 }];
  const pages: WebSiteResult['pages'] = [];
  for (let next = queue.shift(); next; next = queue.shift()) {
    if (signal.aborted || pages.length >= maxPages) return { pages, stopped: true };
    const { address, level } = next;
    const page = await renderAddress(print, { ...first, address }, options, signal).catch(failure => {
      // Without its first page, a site leads nowhere.
      if (level === 0 && !signal.aborted) throw failure;
      return null;
    });
    if (signal.aborted && !page) return { pages, stopped: true };
    if (page) pages.push({ title: page.title || address, url: address, bytes: page.pdf });
    for (const link of (level < levels && page?.links.map(pageKey)) || []) {
      if (seen.has(link) || !isOfSite(link) || !(await first.mayLoad(link))) continue;
      seen.add(link);
      queue.push({ address: link, level: level + 1 });
    }
    onProgress(pages.length, Math.min(maxPages, pages.length + queue.length));
  }
  return { pages, stopped: false };
}

/** Places of one page have the same. */
export const pageKey = (address: string) => address.replace(/#.*/s, '');
