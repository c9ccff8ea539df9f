import { ACTION_LABELS } from '../../../core/forms/actions/formAction';
import type { Bookmark } from '../../../core/links/bookmarks';
import { LINK_COMMANDS } from '../../../core/links/linkTarget';
import { t } from '../../i18n';

/** Where it leads. */
export function describeBookmark(bookmark: Bookmark, pageNumberOf: (pageId: string) => number | undefined): string {
  const { action, url, file, attachment, pageId, view } = bookmark;
  const number = pageId && pageNumberOf(pageId);
  // The names that programs give to destinations say less than a page number.
  if (number) return `${t('Page')} ${number}${view?.[0] === 'FitR' ? t(' (zone)') : ''}`;
  if (action?.kind === 'dest') return t('Destination « {name} »', { name: action.name });
  if (action?.kind === 'command') return t(LINK_COMMANDS[action.command]);
  if (action?.kind === 'form') return t(ACTION_LABELS[action.action.kind]);
  if (url) return url;
  if (file) return file.path + (file.page ? t(', page {page}', { page: file.page }) : '');
  if (attachment) return t('pièce jointe « {attachment} »', { attachment });
  return pageId ? t('Page retirée du document') : t('Sans destination');
}
