/*
 * Puts a range of pages into words, trying the special forms first: several spans, a closed span,
 * an open end, then the whole document.
 */
import type { PageRange } from '../../../core/decorations/pageRange';
import { spanText } from '../../../core/decorations/rangeChoice';
import { t } from '../../i18n';

export function describePages(range: Omit<PageRange, 'to'> & { to?: number }) {
  // An absent or zero `to` means no last page: `from` 3 reads as page 3 onwards, `from` 1 as all
  // pages.
  const { from, to = 0, more } = range;
  if (more) return t('pages {pages}', { pages: spanText({ ...range, to }) });
  if (to > 0) return t('pages {from} à {to}', { from, to });
  return from > 1 ? t('à partir de la page {from}', { from }) : t('toutes les pages');
}
