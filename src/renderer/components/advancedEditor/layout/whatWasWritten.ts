import type { Pages } from '../../../../core/document/pageList';
import type { PageRef } from '../../../../core/document/pageRef';
import { t } from '../../../i18n';

const isAlike = (a: unknown, b: unknown) => a === b || JSON.stringify(a) === JSON.stringify(b);

/** Also a record that has been changed and changed back. */
const isSamePage = (page: PageRef, before: PageRef | undefined) =>
  page === before ||
  (!!before &&
    [...new Set([...Object.keys(page), ...Object.keys(before)])].every(key =>
      isAlike(Reflect.get(page, key), Reflect.get(before, key)),
    ));

/** So many paragraphs were changed, and not only pushed. `pages` are as the editor has them. */
function rewritten(former: ReadonlyMap<string, PageRef>, pages: Pages) {
  const editsOf = (page: PageRef | undefined) => new Map(page?.textEdits.map(edit => [edit.id, edit]));
  return pages.reduce((count, page) => {
    const before = former.get(page.id);
    if (page.textEdits === before?.textEdits) return count;
    const [now, old] = [editsOf(page), editsOf(before)];
    return count + [...new Set([...now.keys(), ...old.keys()])].filter(id => !isAlike(now.get(id), old.get(id))).length;
  }, 0);
}

/**
 * What is said of it at the end; null when all is as before. The pages are `typed` as the editor has them, and written with
 * all that follows from that.
 */
export function whatWasWritten(before: Pages, typed: Pages, pages: Pages): string | null {
  const former = new Map(before.map(page => [page.id, page]));
  const changed = pages.filter(page => !isSamePage(page, former.get(page.id)));
  if (
    !changed.length &&
    isAlike(
      pages.map(({ id }) => id),
      before.map(({ id }) => id),
    )
  )
    return null;
  const sum = (count: (page: PageRef, old: PageRef | undefined) => number) =>
    changed.reduce((sum, page) => sum + Math.max(0, count(page, former.get(page.id))), 0);
  const length = rewritten(former, typed);
  const added = sum((_, old) => (old ? 0 : 1));
  const objects = sum(
    (page, old) =>
      page.objects.length +
      page.newLinks.filter(({ origin }) => !origin).length -
      (old?.objects.length ?? 0) -
      (old?.newLinks.filter(({ origin }) => !origin).length ?? 0),
  );
  return [
    length > 0 &&
      t('{length} paragraphe(s) réécrit(s) dans le document : pensez à l’enregistrer (Ctrl+Z pour annuler).', {
        length,
      }),
    (added > 0 || objects > 0) &&
      t('Éditeur avancé : {pages} page(s) et {objects} objet(s) ajoutés au document.', { pages: added, objects }),
  ]
    .filter(Boolean)
    .join(' ');
}
