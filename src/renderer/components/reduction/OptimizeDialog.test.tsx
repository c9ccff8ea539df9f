/*
 * Drives the real reduction dialog in a played window and checks what it hands over and what it
 * stores. The cases cover the choice kept from one opening to the next, the limits on a typed
 * resolution, and the life of a named model from saving to deletion. They share the open helper
 * and read the outcome from the callbacks, the page and localStorage.
 */
import { flushSync } from 'react-dom';
import { expect, test, vi } from 'vitest';
import { type } from '../../../../test/answer';
import { draw } from '../../../../test/draw';
import { playWindow } from '../../../../test/playWindow';
import { parseOptimizeChoice } from '../../../core/reduction/optimizeChoice';
import { loadOptimizeChoice } from '../../state/reduction';
import { OptimizeDialog } from './OptimizeDialog';

/**
 * Closing does nothing here, so the dialog stays drawn after a button that would close it, and a
 * test can go on pressing in it.
 */
function open() {
  const onApply = vi.fn();
  const dialog = draw(playWindow().app, <OptimizeDialog onApply={onApply} onMany={() => {}} onClose={() => {}} />);
  const find = <Found extends HTMLElement>(kind: string, words: string) =>
    [...dialog.querySelectorAll<Found>(kind)].find(({ textContent }) => textContent?.includes(words)) as Found;
  return {
    dialog,
    onApply,
    find,
    // flushSync makes React draw the outcome of the click before the next step reads the page.
    press: (kind: 'label' | 'button', words: string) => flushSync(() => find(kind, words).click()),
    numbers: () =>
      [...dialog.querySelectorAll<HTMLInputElement>('[role=spinbutton]')] as [HTMLInputElement, HTMLInputElement],
  };
}

test('the choice is kept for the next copy once it is used', () => {
  const first = open();
  first.press('label', 'Sans perte');
  first.press('label', 'Signets');
  first.press('button', 'Annuler');
  // Cancelling has stored nothing: what is loaded still equals the defaults, although two settings
  // were changed on screen.
  expect(loadOptimizeChoice()).toEqual(parseOptimizeChoice(null));
  first.press('button', 'Réduire et enregistrer…');
  const chosen = loadOptimizeChoice();
  // One single call in the mock shows that cancelling gave nothing away either.
  expect([chosen.level, chosen.clean.bookmarks, first.onApply.mock.calls]).toEqual(['lossless', true, [[chosen]]]);

  const next = open();
  next.press('button', 'Réduire et enregistrer…');
  expect(next.onApply).toHaveBeenCalledWith(chosen);
});

// Starting from 200 with a threshold of 300: 40 is raised to the least, 50; an empty field falls
// back to 150; and 500 pulls the threshold up to 500, since it may not lie below the resolution.
test.each([
  ['40', [50, 300]],
  ['', [150, 300]],
  ['500', [500, 500]],
])('« %s » typed as resolution gives %j with its threshold', async (typed, expected) => {
  // Must be stored before the dialog opens, because the dialog reads the stored choice when it is
  // first drawn.
  localStorage.setItem(
    'ostrel.reduire',
    JSON.stringify({ level: 'custom', custom: { color: { dpi: 200, above: 300 } } }),
  );
  const { numbers } = open();
  await type(numbers()[0], typed);
  expect(
    numbers()
      .slice(0, 2)
      .map(field => Number(field.ariaValueNow ?? field.getAttribute('aria-valuenow'))),
  ).toEqual(expected);
});

test('a model brings all its settings back, and stands in the list as it was saved last', async () => {
  const { dialog, find, press } = open();
  const name = dialog.querySelector('input[type=text]') as HTMLInputElement;
  const list = find<HTMLSelectElement>('select', 'aucun modèle');
  const names = () => Array.from(list.options, ({ text }) => text);
  const save = async (typed: string) => {
    await type(name, typed);
    press('button', 'Enregistrer le modèle');
    // Saving ends when the list has the new name selected, with outer spaces gone and inner runs
    // made one.
    await vi.waitFor(() => expect(list.options[list.selectedIndex]?.text).toBe(typed.trim().replace(/\s+/g, ' ')));
  };
  press('label', 'Écran et e-mail');
  await save(' envoi   mail ');
  await save('Envoi mail');
  // The two names differ in case and spaces alone, so the second save replaces the first and its
  // spelling wins.
  expect([names(), name.value]).toEqual([['— choisir un modèle —', 'Envoi mail'], 'Envoi mail']);

  // Moves away from the saved level first, so that the check after picking the model proves that
  // the model brought it back.
  press('label', 'Sans perte');
  list.value = '1';
  flushSync(() => list.dispatchEvent(new Event('change', { bubbles: true })));
  expect(find('label', 'Écran et e-mail').querySelector('input')?.checked).toBe(true);
  press('button', 'Supprimer');
  expect([names(), JSON.parse(localStorage.getItem('ostrel.reduire.modeles') ?? '')]).toEqual([
    ['— aucun modèle —'],
    [],
  ]);
});
