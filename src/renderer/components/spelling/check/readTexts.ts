/*
 * Reads the texts of the document in batches and reports them, with their misspelled words,
 * through a callback. Paragraphs are read by workers, which first list their words and then return
 * only the paragraphs holding a wrong one; corrected scans, comments and added objects are taken
 * from the page itself. Batches may finish in any order, so finished pages are held back until
 * those before them are reported. Comments that weren't loaded at the start follow after the
 * pages, and form fields come last.
 */
import type { Pages } from '../../../../core/document/pageList';
import type { PageRef } from '../../../../core/document/pageRef';
import { commentTargets, objectTargets, type SpellTarget } from '../../../../core/spelling/targets';
import type { SomeTexts } from '../../../../core/spelling/walk';
import { wordsOf } from '../../../../core/spelling/words';
import { isScanEdit } from '../../../../core/text/scans/erasedAreas';
import { t } from '../../../i18n';
import { readByMany } from '../../../pdf/workers/readByMany';
import { startWorker } from '../../../pdf/workers/startWorker';
import { commentRefusal } from '../../../state/comments/comments';
import { documentState, sourceLookup } from '../../../state/document/document';
import { authorRights } from '../../../state/document/protection';
import type { AskedSpeller } from '../../../text/spelling/askedSpeller';
import type { AppWindow } from '../../../window/appWindow';
import { until } from '../../../window/slices';
import { fieldTargets } from './fieldTargets';
import type { FoundText, ReadTexts } from './textReader';

export interface PageTexts extends SomeTexts {
  /** The page, where something on it can't be checked. */
  unread?: PageRef | undefined;
}

const brokenOff = () => t('La lecture des pages s’est interrompue.');

/**
 * Stands in for the worker's answer when paragraphs aren't read, which is the case when editing is
 * denied.
 */
const NOTHING: ReadTexts = { count: 0, found: [], unread: false };

/** All texts that the user may correct, in the order of the document, as soon as they are read. */
export async function readTexts(
  app: AppWindow,
  speller: AskedSpeller,
  signal: AbortSignal,
  onTexts: (texts: readonly PageTexts[]) => void,
) {
  // This value is fixed at the start and decides where the comments and objects go: with the pages
  // in take, or in one later report. So they are reported once, even if loading ends in between.
  const { pages, commentsRead } = app.get(documentState);
  const mayComment = !app.get(commentRefusal);
  const mayEdit = !app.get(authorRights).modificationDenied;
  // Pages that are done but still wait for an earlier one. They are deleted when reported.
  const read = new Map<PageRef, PageTexts>();
  let next = 0;

  const laidOn = (page: PageRef) => [
    ...(mayComment ? page.annotations.flatMap(comment => commentTargets(page.id, comment)) : []),
    ...(mayEdit ? objectTargets(page) : []),
  ];

  // Joins the worker's answers for some pages with the targets laid on these pages, then reports
  // as many pages as are now complete in order.
  async function take(some: Pages, answers: readonly ReadTexts[], unknown: ReadonlySet<string>) {
    const others = some.map(page => [...(mayEdit ? scanTargets(page) : []), ...(commentsRead ? laidOn(page) : [])]);
    const wrong = new Set([...unknown, ...(await wrongWords(speller, others.flat()))]);
    for (const [at, page] of some.entries()) {
      const { count, found, unread } = answers[at] ?? NOTHING;
      const beside = others[at] ?? [];
      // A page with a corrected scan paragraph has something that can be checked, so it doesn't
      // count as unread.
      const isRead = !unread || beside.some(({ kind }) => kind === 'block');
      // Ranks run through the paragraphs first, then through the rest: with 5 paragraphs and 2
      // comments, the comments get 5 and 6, and the total is 7. Paragraphs without a wrong word
      // count in the total though they aren't among the targets.
      read.set(page, {
        total: count + beside.length,
        targets: [
          ...found.map(text => [text.rank, blockTarget(page, text)] as const),
          ...beside.map((target, rank) => [count + rank, target] as const),
        ],
        wrong,
        unread: isRead ? undefined : page,
      });
    }
    const inOrder: PageTexts[] = [];
    // If the third page is ready before the first, nothing is reported yet. Once the first and
    // second arrive, all three go out together.
    for (let page = pages[next]; page && read.has(page); page = pages[++next]) {
      inOrder.push(read.get(page) as PageTexts);
      read.delete(page);
    }
    if (inOrder.length && !signal.aborted) onTexts(inOrder);
  }

  // Without the right to edit, no worker is started, and only comments can still yield targets.
  if (!mayEdit) await take(pages, [], new Set());
  else
    await readByMany<{ answers: ReadTexts[]; wrong: ReadonlySet<string> }>(pages, {
      source: app.get(sourceLookup),
      signal,
      start() {
        const { call, end } = startWorker('spellingTexts', { brokenOff });
        return {
          open: (file, password) => call('open', file, password),
          async read(some) {
            // The order matters: the worker remembers the pages of its latest 'words' call, and
            // 'holding' answers for those.
            const wrong = await speller.misspelled(await call('words', some.map(pageToRead)));
            return { answers: await call('holding', wrong), wrong };
          },
          end,
        };
      },
      onRead: (some, { answers, wrong }) => take(some, answers, wrong),
    });

  // Reports targets that come after the pages, as one entry with ranks of its own.
  async function add(targets: readonly SpellTarget[]) {
    const wrong = await wrongWords(speller, targets);
    if (targets.length && !signal.aborted)
      onTexts([{ total: targets.length, targets: targets.map((target, rank) => [rank, target]), wrong }]);
  }
  // The comments of a long document that was just opened come after its text: nobody has to wait for them.
  if (!commentsRead) {
    await until(app, documentState, ({ commentsRead }) => commentsRead);
    // The pages are fetched again, since the list from the start was taken before the comments
    // were there.
    await add(app.get(documentState).pages.flatMap(laidOn));
  }
  await add(await fieldTargets(app));
}

/**
 * Each word is asked for once, however many targets contain it.
 */
const wrongWords = (speller: AskedSpeller, targets: readonly SpellTarget[]) =>
  speller.misspelled([...new Set(targets.flatMap(({ text }) => wordsOf(text).map(({ word }) => word)))]);

/**
 * The edited texts go along by id, so that the worker checks what a changed paragraph says now
 * instead of what the file says.
 */
const pageToRead = ({ pageIndex, textEdits }: PageRef) => ({
  pageIndex,
  texts: Object.fromEntries(textEdits.map(({ id, text }) => [id, text])),
});

const blockTarget = ({ id: pageId }: PageRef, { key, text, rect, block }: FoundText): SpellTarget => ({
  kind: 'block',
  id: key,
  pageId,
  label: t('Texte du document'),
  text,
  rect,
  block,
});

/** Paragraphs of a scan that the user has corrected before. */
const scanTargets = ({ id: pageId, textEdits }: PageRef): SpellTarget[] =>
  textEdits
    .filter(isScanEdit)
    .filter(({ text }) => text.trim())
    .map(({ id, text, scan }) => ({
      kind: 'block',
      id,
      pageId,
      label: t('Texte du document'),
      text,
      rect: scan.erase,
    }));
