import type { PageRef } from '../../document/pageRef';
import { t } from '../../i18n';
import type { Annotation } from '../annotation';
import { describeAnnotation, REVIEW_LABELS } from '../labels';
import { formatCommentDate } from '../summary/commentDate';
import { contentLines } from '../summary/summaryLines';

const BYTE_ORDER_MARK = '\ufeff';

/** A list to read. `title` is that of the document. */
export function exportCommentsText(pages: readonly Pick<PageRef, 'annotations'>[], title: string): string {
  const lines = pages.flatMap(({ annotations }, index) =>
    annotations.length ? [t('Page {n}', { n: index + 1 }), ...annotations.flatMap(linesOf), ''] : [],
  );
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
