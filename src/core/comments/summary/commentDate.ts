import { formatDate } from '../../document/dates';

/** In lists of comments, also of those that people of other languages made. */
export const AUTHOR_UNKNOWN = 'Auteur inconnu';

/** "24/12/2026 09:05" in local time; nothing for a date that can't be read. */
export function formatCommentDate(date: string): string {
  const time = new Date(date);
  return Number.isNaN(time.getTime()) ? '' : `${formatDate(time)} ${time.toTimeString().slice(0, 5)}`;
}
