/*
 * Tests the favorites through the drawn dialog and through the functions that open, mail and add
 * them. A played window stands in for the desktop, and localStorage holds the list, so a second
 * tab can be imitated by writing there. Covered are edits from two tabs, files that are gone or
 * only locked, mailing, and adding the page in view.
 */
import { flushSync } from 'react-dom';
import { expect, test, vi } from 'vitest';
import { draw } from '../../../../test/draw';
import { playWindow, showPages } from '../../../../test/playWindow';
import type { Desktop } from '../../../bridge/contract';
import { type Favorites, MAIN_COLLECTION } from '../../../core/favorites/favorites';
import { loadFavorites } from '../../state/files/favorites';
import { viewPosition } from '../../state/viewer/viewer';
import { FavoritesDialog } from './FavoritesDialog';
import { addShownDocument, mailFavorite, openFavorite } from './openFavorite';

const KEY = 'ostrel.favoris';
const favorite = (name: string) => ({ id: name, name, path: `/${name}.pdf` });

/** As another tab does. */
function storeElsewhere(favorites: Favorites) {
  localStorage.setItem(KEY, JSON.stringify(favorites));
  // A browser sends this event only to the other windows, not to the one that writes, so it is
  // sent by hand.
  dispatchEvent(new StorageEvent('storage', { key: KEY }));
}

function playDialog(members?: Partial<Desktop>) {
  const { app } = playWindow([], members);
  const dialog = draw(app, <FavoritesDialog onClose={() => {}} />);
  // Finds a control by its aria-label or, without one, by its text, and throws if there is none so
  // that a wrong name fails at once.
  const named = <Kind extends HTMLElement>(name: string) => {
    const found = [...dialog.querySelectorAll<Kind>('button, input, select, textarea')].find(
      control => (control.getAttribute('aria-label') ?? control.textContent) === name,
    );
    if (!found) throw new Error(`there is no "${name}"`);
    return found;
  };
  return {
    dialog,
    press: (name: string) => flushSync(() => named(name).click()),
    /** Types into a field and leaves it. */
    type(name: string, text: string) {
      const field = named<HTMLInputElement>(name);
      // Without the focus, the blur below would send no event.
      flushSync(() => field.focus());
      // Calls the setter of the prototype, past the one React puts on the element. Set directly,
      // the value would seem already known to React, which would then ignore the input event.
      Object.getOwnPropertyDescriptor(Object.getPrototypeOf(field), 'value')?.set?.call(field, text);
      flushSync(() => field.dispatchEvent(new Event('input', { bubbles: true })));
      // Leaving the field is what commits a new name; the address field has already taken its text
      // from the input event.
      flushSync(() => field.blur());
    },
  };
}

test('tabs change one list: what another has added meanwhile is shown, and stays', () => {
  // The facts never arrive, so no late update comes in between the steps.
  const { dialog, press, type } = playDialog({ fileInfo: () => new Promise(() => {}) });
  storeElsewhere([{ id: MAIN_COLLECTION, name: 'Favoris', items: [favorite('budget')] }]);
  // Makes React draw what the storage event changed before the list is looked at.
  flushSync(() => {});
  expect(dialog.querySelector<HTMLInputElement>('[aria-label="Nom du favori budget"]')).toBeTruthy();

  // The event is still on its way.
  localStorage.setItem(
    KEY,
    JSON.stringify([{ id: MAIN_COLLECTION, name: 'Favoris', items: [favorite('budget'), favorite('plan')] }]),
  );
  // The dialog still shows « budget » alone, so « plan » survives only if the rename works on the
  // stored list.
  type('Nom du favori budget', 'Budget 2027');
  press('Nouvelle collection');
  type('Adresse web à ajouter', 'exemple.fr');
  press('Ajouter l’adresse');
  // The address lands in the new collection because adding a collection also makes it the current
  // one.
  expect(loadFavorites().map(({ name, items }) => [name, items.map(item => item.name)])).toEqual([
    ['Favoris', ['Budget 2027', 'plan']],
    ['Nouvelle collection', ['exemple.fr']],
  ]);
});

test.each([
  [true, 'fichier introuvable'],
  [false, 'fichier inaccessible pour l’instant'],
])('a file without facts that is gone (%s): %s', async (isGone, text) => {
  // A null entry means no facts, so the text depends on what missingFiles answers.
  const { dialog, type } = playDialog({ fileInfo: async () => [null], missingFiles: async () => [isGone] });
  flushSync(() => storeElsewhere([{ id: MAIN_COLLECTION, name: 'Favoris', items: [favorite('budget')] }]));
  // Focus in the name field chooses the favorite, which draws its facts. The name itself stays the
  // same.
  type('Nom du favori budget', 'budget');
  await vi.waitFor(() => expect(dialog.textContent).toContain(text));
});

test('only a file that has gone is said to be missing', async () => {
  const notOpened = vi.fn();
  const openPathsElsewhere = vi.fn(async () => {});
  // Read at each call of missingFiles, so one window can play both cases.
  let isGone = true;
  const { app, said } = playWindow([], {
    readFiles: () => Promise.reject(new Error('« budget.pdf » est ouvert ailleurs.')),
    missingFiles: async () => [isGone],
    notOpened,
    openPathsElsewhere,
  });
  await openFavorite(app, favorite('budget'));
  expect(said()).toBe('Fichier introuvable : /budget.pdf (Gérer les favoris pour le retirer).');

  isGone = false;
  await openFavorite(app, favorite('budget'));
  await openFavorite(app, { ...favorite('budget'), page: 3 });
  // The sentence about the missing file must not remain once the file is merely locked.
  expect(said()).toBe('');
  // Three openings, yet one call here and one of notOpened: the missing file reaches neither, and
  // the two openings of the locked file, without and with a page, end differently.
  expect(openPathsElsewhere.mock.calls).toEqual([[['/budget.pdf'], 'tabs']]);
  expect(notOpened.mock.calls).toEqual([[['« budget.pdf » est ouvert ailleurs.']]]);
});

test('a favourite is mailed as it is on the disk, or why not is said', async () => {
  const mailDocument = vi.fn(async (name: string) => ({ result: 'unavailable' as const, name }));
  // The file is not said to be gone, but the played disk does not hold it yet, so the first
  // mailing fails. logError is silenced for that.
  const { app, files, said } = playWindow([], { missingFiles: async () => [false], mailDocument, logError() {} });
  await mailFavorite(app, favorite('budget'));
  expect(said()).toBe('Erreur (envoi) : « budget.pdf » est introuvable');
  const bytes = Uint8Array.of(1);
  files.set('/budget.pdf', bytes);
  await mailFavorite(app, favorite('budget'));
  expect(said()).toContain('« budget.pdf » est montré dans l’Explorateur');
  // One call only: the failed first attempt did not get as far as mailing.
  expect(mailDocument.mock.calls).toEqual([['budget.pdf', bytes, {}]]);
});

test('the document is added at the page in view, and once', () => {
  const { app, said } = playWindow();
  // No document is shown yet, so there is nothing to add and the user is told to save first.
  addShownDocument(app, MAIN_COLLECTION);
  expect(said()).toContain('Enregistrez d’abord');
  showPages(app, 9);
  // The position counts from 0 and the message from 1: 0 is added without a page, 3 as page 4, and
  // the second 3 is refused as already there.
  const added = [0, 3, 3].map(current => {
    app.set(viewPosition, { current });
    addShownDocument(app, MAIN_COLLECTION);
    return said();
  });
  expect(added).toEqual(['Ajouté à « Favoris ».', 'Ajouté à « Favoris » (page 4).', 'Déjà dans « Favoris ».']);
  // The length is compared too, so this also proves that the repeated page added no third entry.
  expect(loadFavorites()[0]?.items).toMatchObject([
    { name: 'rapport', path: '/rapport.pdf' },
    { name: 'rapport (page 4)', page: 4 },
  ]);
});
