/*
 * Puts together the line below the pages: a passing message or else hints on use, then the current
 * page, then warnings about what closing the editor will move. All of it is read from slices; the
 * only thing written back is the message, which is emptied after a while. The count of changed
 * paragraphs is derived by comparing the pages with those kept in `beforeDraft`.
 */
import { useEffect } from 'react';
import type { Pages } from '../../../core/document/pageList';
import { t } from '../../i18n';
import { anchorPage, editorUi, laidOutPages } from '../../state/advancedEditor/editorUi';
import { isFollowing } from '../../state/advancedEditor/following';
import { leavingCount, losesReasons } from '../../state/advancedEditor/textFlow';
import { documentState } from '../../state/document/document';
import { useAppWindow, useSlice } from '../../window/hooks';
import { derive } from '../../window/slices';
import { earlierLongTables, longTables } from './tables/rowsOnward';

const MESSAGE_MS = 8000;

/** Paragraphs that are other than when the editor was opened. */
const changedParagraphs = derive(
  ({ get }) => [get(documentState).pages, get(documentState).beforeDraft?.pages],
  (pages: Pages, before: Pages = pages) => {
    // Pages are matched by id, so a page that only moved counts nothing. With no `beforeDraft`,
    // `before` is `pages` itself and the count is 0.
    const old = new Map(before.map(page => [page.id, page.textEdits]));
    return pages.reduce((count, { id, textEdits }) => {
      // For a page that wasn't there before, each edited paragraph counts.
      const known = old.get(id) ?? [];
      // A page whose list of edits is the same array is skipped without looking into it.
      if (known === textEdits) return count;
      // Keeps the edits found in only one of the lists, compared as objects, then counts their ids
      // once. From a, b to a new a, the same b and an added c, the odd ones are old a, new a and
      // c: two paragraphs. An edit taken back counts too, as it is only in the old list.
      const ids = new Set(
        [...known, ...textEdits]
          .filter(edit => !(known.includes(edit) && textEdits.includes(edit)))
          .map(edit => edit.id),
      );
      return count + ids.size;
    }, 0);
  },
);

/** What the editor has to say, else how it is used, and where one is. */
export function StatusLine() {
  const app = useAppWindow();
  const message = useSlice(editorUi, ui => ui.message);
  const pages = useSlice(laidOutPages);
  const current = useSlice(anchorPage, page => page?.id);
  const changed = useSlice(changedParagraphs);
  const leaving = useSlice(leavingCount);
  const isLosing = useSlice(losesReasons);
  const hasEarlier = useSlice(earlierLongTables, ({ length }) => length > 0);
  // Either list is enough for the warning about the foot of a table.
  const isLong = useSlice(longTables, ({ length }) => length > 0) || hasEarlier;
  const isTracked = useSlice(isFollowing);
  // A new message clears the timer of the one before, so it gets its own full 8 seconds instead of
  // being wiped early. The same text set again changes no dependency and doesn't extend the time.
  useEffect(() => {
    if (!message) return;
    const timer = setTimeout(() => app.set(editorUi, { message: '' }), MESSAGE_MS);
    return () => clearTimeout(timer);
  }, [app, message]);

  // Counted from 1: index 2 shows as 3. If no page is the current one, `findIndex` gives -1, the
  // sum is 0, and `Math.max` makes it 1.
  const place = { n: Math.max(pages.findIndex(({ id }) => id === current) + 1, 1), total: pages.length };
  // Parts that don't apply are false and are filtered out before joining. While there is a
  // message, only the page number can stand beside it.
  const parts = [
    !message && t('Édition avancée : cliquez dans le texte pour le modifier.'),
    !message && changed > 0 && t('{changedCount} paragraphe(s) modifié(s).', { changedCount: changed }),
    !message && t('« Fermer l’éditeur avancé » écrit les modifications dans le document.'),
    !message && isTracked && t('Suivi des modifications actif.'),
    pages.length > 1 && t('Page courante : {n} / {total}.', place),
  ];
  // Screen readers hear what is news, and not all the rest at each page that comes into view.
  return (
    <p className="advanced-status">
      <span role="status">{message}</span> {parts.filter(Boolean).join(' ')}{' '}
      <span role="status">
        {leaving > 0 &&
          t(
            '{n} {n|paragraphe repoussé|paragraphes repoussés} sous le bas de la page : {n|il passera|ils passeront} à la page suivante à la fermeture de l’éditeur.',
            { n: leaving },
          )}{' '}
        {isLosing && t('Les caviardages qui y passent perdent le motif écrit dessus.')}{' '}
        {isLong && t('Le bas du tableau passera à la page suivante à la fermeture de l’éditeur.')}
      </span>
    </p>
  );
}
