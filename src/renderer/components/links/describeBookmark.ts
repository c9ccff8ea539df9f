/*
 * Gives the one line that says where a bookmark leads, taking the first of its possible targets
 * that applies.
 */
import type { Bookmark } from '../../../core/document/bookmarks';
import { t } from '../../i18n';
import { describeTarget, type PageNumberOf } from './describeTarget';

/** Where it leads. */
export function describeBookmark(bookmark: Bookmark, pageNumberOf: PageNumberOf): string {
  const { action, url, file, attachment, pageId, view } = bookmark;
  // Undefined also when the page has left the document. The other targets are then tried first,
  // and the removed page is named only at the end.
  const number = pageId && pageNumberOf(pageId);
  // The names that programs give to destinations say less than a page number.
  if (number) return `${t('Page')} ${number}${view?.[0] === 'FitR' ? t(' (zone)') : ''}`;
  if (action) return describeTarget(action, pageNumberOf);
  if (url) return url;
  if (file) return file.path + (file.page ? t(', page {page}', { page: file.page }) : '');
  if (attachment) return t('pièce jointe « {attachment} »', { attachment });
  return pageId ? t('Page retirée du document') : t('Sans destination');
}
