/*
 * Measures how long 2,000 comments take to be written as FDF and read again, against a save of the
 * same document. The row starts each side by name as a task in a process of its own. There
 * `commented` makes the pages with their comments first, and only then does `timed` start, so that
 * reading the manual doesn't count. Both tasks build the same comments, since they depend on the
 * index alone.
 */
import { readFileSync } from 'node:fs';
import { exportCommentsFdf } from '../../../src/core/comments/exchange/exportCommentsFdf';
import { importCommentsFdf } from '../../../src/core/comments/exchange/importCommentsFdf';
import { createBinaries } from '../../../src/core/document/binaries';
import { ALL_KINDS } from '../../../test/fixtures/comments';
import { openDocument } from '../../../test/openDocument';
import { SHORT_MANUAL } from './material';
import { runTask, timed } from './processes';
import type { Row } from './row';

const COMMENTS = 2000;

/** A manual whose pages have so many comments of all kinds. */
async function commented() {
  const { pages, build } = await openDocument([readFileSync(SHORT_MANUAL)]);
  const comments = Array.from({ length: COMMENTS }, (_, index) => {
    // The kinds take turns, so that each of them comes about equally often.
    const comment = ALL_KINDS[index % ALL_KINDS.length] as (typeof ALL_KINDS)[number];
    const contents = `Remarque ${index} : à revoir avec le service des marchés.`;
    // A formatted text says the same in its parts.
    return { ...comment, id: `c${index}`, contents: 'runs' in comment ? comment.contents : contents };
  });
  // Deals the comments out page by page: on 52 pages, comment 53 goes to page 1, as 53 % 52 = 1,
  // and a page gets 38 or 39 of them.
  const onPage = (page: number) => comments.filter((_, index) => index % pages.length === page);
  return { pages: pages.map((page, index) => ({ ...page, annotations: onPage(index) })), build };
}

export async function commentsAsFdf() {
  const { pages } = await commented();
  return timed(async () => {
    const bytes = await exportCommentsFdf(pages, 'FAQ.pdf', createBinaries());
    const { imported } = await importCommentsFdf(bytes, pages.length, createBinaries());
    // A time for fewer comments would say nothing, so a wrong count throws instead of giving a
    // time.
    if (imported !== COMMENTS) throw new Error(`${imported} comments came back`);
  });
}

export async function commentsSaved() {
  const { pages, build } = await commented();
  return timed(() => build(pages));
}

export const commentsFdf: Row = {
  work: '2,000 comments written as FDF and read again',
  peer: 'a save of their document',
  unit: 'ms',
  goal: 0.3,
  start: async () => ({ ours: () => runTask('commentsAsFdf').ms, theirs: () => runTask('commentsSaved').ms }),
};
