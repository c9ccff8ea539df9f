import { t } from '../../i18n';
import { formatCommentDate } from './commentDate';
import { type CommentedPage, groupsOf, type SummaryGroup, type SummarySort, summaryItems } from './summaryItems';
import { contentLines, itemLine, threadLines } from './summaryLines';

export interface SummaryOptions {
  sortBy: SummarySort;
  /** Of the document. */
  title: string;
  /** Now, when absent. */
  generated?: Date;
  /** Notes that carry a file name it. */
  attachmentNames?: boolean;
}

/** What text and Word file have in common. */
export interface SummaryContent {
  heading: string;
  subtitle: string;
  /** What stands in place of the groups when there are none. */
  emptyText: string;
  groups: readonly SummaryGroup[];
  sortBy: SummarySort;
}

export interface CommentSummary {
  count: number;
  groups: readonly SummaryGroup[];
  text: string;
  /** Made when it is first asked for. */
  readonly docx: Promise<Uint8Array>;
}

/** A list of the comments that the pages hold: the first page of the list is page 1. */
export function summarizeComments(
  pages: readonly CommentedPage[],
  { sortBy, title, generated = new Date(), attachmentNames }: SummaryOptions,
): CommentSummary {
  const items = summaryItems(pages, attachmentNames);
  const { length } = items;
  const content: SummaryContent = {
    heading: summaryTitle(title),
    subtitle: t('{length} commentaire(s) — généré le {formatCommentDate}', {
      length,
      formatCommentDate: formatCommentDate(generated.toISOString()),
    }),
    emptyText: t('Aucun commentaire dans ce document.'),
    groups: groupsOf(items, sortBy),
    sortBy,
  };
  let docx: Promise<Uint8Array> | undefined;
  return {
    count: length,
    groups: content.groups,
    text: textOf(content),
    get docx() {
      docx ??= import('./summaryWord').then(({ wordSummary }) => wordSummary(content));
      return docx;
    },
  };
}

export const summaryTitle = (title: string) => t('Résumé des commentaires — {title}', { title });

function textOf({ heading, subtitle, emptyText, groups, sortBy }: SummaryContent) {
  const lines = groups.flatMap(({ heading, items }) => [
    `== ${heading} ==`,
    ...items.flatMap(item => [
      `• ${itemLine(item, sortBy)}`,
      ...[...contentLines(item.annotation), ...threadLines(item.annotation)].map(line => `    ${line}`),
    ]),
    '',
  ]);
  return [heading, subtitle, '', ...(groups.length ? lines : [emptyText])].join('\r\n');
}
