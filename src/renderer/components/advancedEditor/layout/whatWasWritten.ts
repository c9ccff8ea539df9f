import type { AdvancedExtras } from '../../../../core/advancedEditor/additions/advancedExtras';
import { isPartOf } from '../../../../core/advancedEditor/layout/laidOut';
import type { Pages } from '../../../../core/document/pageList';
import type { PageRef } from '../../../../core/document/pageRef';
import { t } from '../../../i18n';

const isAlike = (a: unknown, b: unknown) => a === b || JSON.stringify(a) === JSON.stringify(b);

/** True also of a record that has been changed and changed back. */
const isSamePage = (page: PageRef, before: PageRef | undefined) =>
  page === before ||
  (!!before &&
    [...new Set([...Object.keys(page), ...Object.keys(before)])].every(key =>
      isAlike(Reflect.get(page, key), Reflect.get(before, key)),
    ));

/** How many paragraphs were changed, and not only pushed. `pages` are as the editor has them. */
function rewritten(former: ReadonlyMap<string, PageRef>, pages: Pages) {
  const editsOf = (page: PageRef | undefined) => new Map(page?.textEdits.map(edit => [edit.id, edit]));
  return pages.reduce((count, page) => {
    const before = former.get(page.id);
    if (page.textEdits === before?.textEdits) return count;
    const [now, old] = [editsOf(page), editsOf(before)];
    return count + [...new Set([...now.keys(), ...old.keys()])].filter(id => !isAlike(now.get(id), old.get(id))).length;
  }, 0);
}

/** Of what was added, whatever it has become on its page. What is empty isn't there. */
function addedThings({ boxes, links }: AdvancedExtras, pages: Pages) {
  const objects = new Map(pages.map(page => [page.id, page.objects]));
  return boxes.filter(box => objects.get(box.page)?.some(object => isPartOf(box, object))).length + links.length;
}

/**
 * What is said of it at the end; null when all is as before. The pages are `typed` as the editor has them, and written with
 * all that follows from that.
 */
export function whatWasWritten(before: Pages, typed: Pages, pages: Pages, added: AdvancedExtras): string | null {
  const former = new Map(before.map(page => [page.id, page]));
  const isSameOrder = pages.length === before.length && pages.every(({ id }, at) => id === before[at]?.id);
  if (isSameOrder && pages.every(page => isSamePage(page, former.get(page.id)))) return null;
  const length = rewritten(former, typed);
  const newPages = pages.filter(({ id }) => !former.has(id)).length;
  const newThings = addedThings(added, pages);
  const said = [
    length > 0 &&
      t('{length} paragraphe(s) réécrit(s) dans le document : pensez à l’enregistrer (Ctrl+Z pour annuler).', {
        length,
      }),
    newPages > 0 && t('{n} {n|page ajoutée|pages ajoutées} au document.', { n: newPages }),
    newThings > 0 && t('{n} {n|objet ajouté|objets ajoutés} au document.', { n: newThings }),
  ].filter(Boolean);
  return said.join(' ') || t('Document modifié dans l’éditeur avancé : pensez à l’enregistrer (Ctrl+Z pour annuler).');
}
