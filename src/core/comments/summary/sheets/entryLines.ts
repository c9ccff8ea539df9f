import { t } from '../../../i18n';
import type { Annotation } from '../../annotation';
import { REVIEW_LABELS } from '../../labels';
import { AUTHOR_UNKNOWN, formatCommentDate } from '../commentDate';
import { summaryType } from '../summaryItems';

export interface EntryLine {
  bold: boolean;
  text: string;
}

/** What stands beside the page for one of its comments. */
export function entryLines(number: number, comment: Annotation, attachmentNames = false): EntryLine[] {
  const { author, created, contents, review, replies = [] } = comment;
  const nameOf = (author: string) => author.trim() || AUTHOR_UNKNOWN;
  const head = [summaryType(comment, attachmentNames), nameOf(author), formatCommentDate(created)].filter(Boolean);
  const texts = [
    contents.trim(),
    review && t('État : {x} ({author})', { x: t(REVIEW_LABELS[review.state]), author: nameOf(review.author) }),
    ...replies.map(({ author, created, contents }) =>
      t('Réponse de {x}, {formatCommentDate} : {contents}', {
        x: nameOf(author),
        formatCommentDate: formatCommentDate(created),
        contents: contents.trim(),
      }),
    ),
  ];
  return [
    { bold: true, text: `${number}. ${head.join(' — ').replace(/\s+/g, ' ')}` },
    ...texts.flatMap(text => (text ? { bold: false, text } : [])),
  ];
}
