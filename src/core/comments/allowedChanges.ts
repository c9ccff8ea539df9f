import type { DocumentExtras } from '../document/extras';
import { type PageRef, placeOf } from '../document/pageRef';
import type { DocumentRights } from '../pdf/encryption/permissions';
import { hasFileComments } from './placeComments';

interface State {
  pages: readonly PageRef[];
  extras: DocumentExtras;
}

type Right = 'annotating' | 'fillingForms' | 'assembling' | 'modifying';

/** Of pages and settings. To change anything else takes the right to modify the document. */
const RIGHTS: Readonly<Record<string, Right>> = {
  id: 'assembling',
  replaces: 'assembling',
  rotation: 'assembling',
  outline: 'assembling',
  formValues: 'fillingForms',
};
/** Both lists tell of comments, and are looked at together. */
const COMMENTS = ['annotations', 'takenComments'];

const isEmpty = (value: unknown) => Array.isArray(value) && value.length === 0;
const isSame = (a: unknown, b: unknown) => a === b || (isEmpty(a) && isEmpty(b));

/** The rights that it takes to make of a document, as it was opened, what it is now. */
export function neededRights(opened: State, now: State): ReadonlySet<Right> {
  const needed = new Set<Right>(now.pages.length === opened.pages.length ? [] : ['assembling']);
  function compare(before: object, now: object) {
    for (const key of Object.keys({ ...before, ...now })) {
      const isOther = !COMMENTS.includes(key) && !isSame(Reflect.get(before, key), Reflect.get(now, key));
      if (isOther) needed.add(RIGHTS[key] ?? 'modifying');
    }
  }
  compare(opened.extras, now.extras);

  // A copy is compared with its model.
  const models = new Map(opened.pages.map(page => [placeOf(page), page]));
  for (const [index, page] of now.pages.entries()) {
    const before = opened.pages[index];
    if (page === before) continue;
    if (page.id !== before?.id) needed.add('assembling');
    compare(models.get(placeOf(page)) ?? page, page);
    if (!hasFileComments(page)) needed.add('annotating');
  }
  return needed;
}

/** Whether others may write anything into the file. */
export const allowsAnyChange = ({ modifying, annotating, fillingForms, assembling }: DocumentRights) =>
  modifying || annotating || fillingForms || assembling;

/** Whether they may do all that takes these rights. Who may modify a file is refused nothing when it is saved. */
export const allowsChanges = (rights: DocumentRights, needed: ReadonlySet<Right>) =>
  rights.modifying || [...needed].every(right => rights[right]);
