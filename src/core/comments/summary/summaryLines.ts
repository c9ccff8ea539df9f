import { t } from '../../i18n';
import type { Annotation } from '../annotation';
import { REVIEW_LABELS } from '../labels';
import { AUTHOR_UNKNOWN, formatCommentDate } from './commentDate';
import type { SummaryItem, SummarySort } from './summaryItems';

const inOneLine = (text: string) => text.trim().replace(/\s*\n\s*/g, ' ');

/** What its line says, without what the heading of its group says already. */
export function itemParts({ page, type, author, date }: SummaryItem, sortBy: SummarySort): string[] {
  const parts = [
    type,
    sortBy !== 'author' && (author || AUTHOR_UNKNOWN),
    sortBy === 'date' ? date.slice(11) || date : date,
    sortBy !== 'page' && t('page {page}', { page }),
  ];
  return parts.flatMap(part => (part ? inOneLine(part) : []));
}

export const itemLine = (item: SummaryItem, sortBy: SummarySort) => itemParts(item, sortBy).join(' — ');

export const contentLines = ({ contents }: Annotation) => contents.split('\n').filter(line => line.trim());

/** The state of a comment and the answers to it. */
export function threadLines({ review, replies = [] }: Annotation): string[] {
  const lines = replies.map(
    ({ author, created, contents }) =>
      `↳ ${author.trim() || AUTHOR_UNKNOWN}, ${formatCommentDate(created)} : ${inOneLine(contents)}`,
  );
  if (!review) return lines;
  const join = [review.author.trim(), formatCommentDate(review.modified)].filter(Boolean).join(', ');
  return [t('État : {x} ({join})', { x: t(REVIEW_LABELS[review.state]), join }), ...lines];
}
