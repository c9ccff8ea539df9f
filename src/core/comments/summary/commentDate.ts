/** In lists of comments, also of those that people of other languages made. */
export const AUTHOR_UNKNOWN = 'Auteur inconnu';

const padded = (number: number) => String(number).padStart(2, '0');

/** "24/12/2026 09:05" in local time; nothing for a date that can't be read. */
export function formatCommentDate(date: string): string {
  const time = new Date(date);
  if (Number.isNaN(time.getTime())) return '';
  const day = [padded(time.getDate()), padded(time.getMonth() + 1), time.getFullYear()].join('/');
  return `${day} ${padded(time.getHours())}:${padded(time.getMinutes())}`;
}
