import { byText } from '../../../shared/byText';
import { groupBy } from '../../../shared/groupBy';
import type { PageRef } from '../../document/pageRef';
import { french, t } from '../../i18n';
import type { Annotation } from '../annotation';
import { describeAnnotation } from '../labels';
import { commentsToRead } from '../proposals';
import { AUTHOR_UNKNOWN, formatCommentDate } from './commentDate';

export type SummarySort = 'page' | 'author' | 'date' | 'type';

export const SUMMARY_SORTS: Readonly<Record<SummarySort, string>> = {
  page: french('Par page'),
  author: french('Par auteur'),
  date: french('Par date'),
  type: french('Par type'),
};

/** What a summary says of a comment. */
export interface SummaryItem {
  /** From 1. */
  page: number;
  annotation: Annotation;
  type: string;
  author: string;
  /** Empty when it can't be read. */
  date: string;
}

export interface SummaryGroup {
  heading: string;
  items: readonly SummaryItem[];
}

/** With `attachmentName`, a note that carries a file names it. */
export function summaryType(comment: Annotation, attachmentName = false): string {
  const type = describeAnnotation(comment);
  const file = attachmentName && comment.kind === 'note' && comment.attachment?.name;
  return file ? t('{type} « {name} »', { type, name: file }) : type;
}

/** A page that is to be read, which may have come from another program. */
export type CommentedPage = Pick<PageRef, 'annotations' | 'takenComments'>;

export const summaryItems = (pages: readonly CommentedPage[], attachmentNames = false): SummaryItem[] =>
  pages.flatMap((page, index) =>
    commentsToRead(page).map(({ annotation }) => ({
      page: index + 1,
      annotation,
      type: summaryType(annotation, attachmentNames),
      author: annotation.author.trim(),
      date: formatCommentDate(annotation.created),
    })),
  );

const timeOf = ({ annotation }: SummaryItem) => Date.parse(annotation.created) || 0;
const byPage = (a: SummaryItem, b: SummaryItem) => a.page - b.page;
const byTime = (a: SummaryItem, b: SummaryItem) => timeOf(a) - timeOf(b);
const byHeading = (a: SummaryGroup, b: SummaryGroup) => byText(a.heading, b.heading);

const grouped = (items: readonly SummaryItem[], headingOf: (item: SummaryItem) => string) =>
  Array.from(groupBy(items, headingOf), ([heading, items]): SummaryGroup => ({ heading, items }));

/** Headings are French in every language. */
export function groupsOf(items: readonly SummaryItem[], sortBy: SummarySort): SummaryGroup[] {
  if (sortBy === 'page') return grouped(items, ({ page }) => `Page ${page}`);
  if (sortBy === 'date') {
    const inOrder = items.toSorted((a, b) => byTime(a, b) || byPage(a, b));
    return grouped(inOrder, ({ date }) => date.slice(0, 10) || 'Date inconnue');
  }
  const inOrder = items.toSorted((a, b) => byPage(a, b) || byTime(a, b));
  return grouped(inOrder, ({ author, type }) => (sortBy === 'type' ? type : author || AUTHOR_UNKNOWN)).sort(byHeading);
}
