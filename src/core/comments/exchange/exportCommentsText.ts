import { t } from '../../i18n';
import type { Annotation } from '../annotation';
import { describeAnnotation, REVIEW_LABELS } from '../labels';
import { commentsToRead } from '../proposals';
import { formatCommentDate } from '../summary/commentDate';
import type { CommentedPage } from '../summary/summaryItems';
import { contentLines } from '../summary/summaryLines';

const BYTE_ORDER_MARK = '\ufeff';

/** A list to read. `title` is that of the document. */
export function exportCommentsText(pages: readonly CommentedPage[], title: string): string {
  const lines = pages.flatMap((page, index) => {
    const comments = commentsToRead(page).flatMap(({ annotation }) => linesOf(annotation));
    return comments.length ? [t('Page {n}', { n: index + 1 }), ...comments, ''] : [];
  });
  const list = lines.length ? lines : [t('Aucun commentaire dans ce document.')];
  const heading = t('Commentaires — {title}', { title });
  return `${BYTE_ORDER_MARK}${[heading, '', ...list].join('\r\n')}\r\n`;
}

const signature = (author: string) => author || t('Anonyme');

function linesOf(comment: Annotation): string[] {
  const { author, created, review, replies = [] } = comment;
  const state = review ? ` [${t(REVIEW_LABELS[review.state])}]` : '';
  return [
    `  • ${describeAnnotation(comment)} — ${signature(author)} — ${formatCommentDate(created)}${state}`,
    ...contentLines(comment).map(line => `      ${line}`),
    ...replies.map(reply => {
      const text = reply.contents.replaceAll('\n', ' ');
      return `      ↳ ${signature(reply.author)} (${formatCommentDate(reply.created)}) : ${text}`;
    }),
  ];
}
