import 'fake-indexeddb/auto';
import { flushSync } from 'react-dom';
import { expect, test, vi } from 'vitest';
import { answer, type } from '../../../../../test/answer';
import { draw } from '../../../../../test/draw';
import { handmade } from '../../../../../test/fixtures/handmade';
import { protectedByQpdf } from '../../../../../test/pdfReaders';
import { playWindow } from '../../../../../test/playWindow';
import type { BatchInsert } from '../../../../core/batch/insertPages';
import { type BatchChoices, DEFAULT_SEQUENCE, type SequenceSettings } from '../../../../core/batch/sequence';
import { type BatchStamp, DEFAULT_BATCH_STAMP } from '../../../../core/batch/stamp';
import { DEFAULT_WATERMARK } from '../../../../core/decorations/watermark';
import { useAppWindow, useSlice } from '../../../window/hooks';
import { defineSlice } from '../../../window/slices';
import { BatchStampDialog } from './BatchStampDialog';
import { InsertPagesDialog } from './InsertPagesDialog';
import { OperationsSection } from './OperationsSection';

/**
 * The state each window starts from: default settings, with neither protection nor signature.
 */
const NONE: BatchChoices = { settings: DEFAULT_SEQUENCE, security: null, signature: null };
const choices = defineSlice(NONE);

/**
 * Closes the loop for a controlled component: it reads the slice and writes each change back to
 * it.
 */
const Section = () => {
  const app = useAppWindow();
  return <OperationsSection value={useSlice(choices)} onChange={change => app.set(choices, change)} />;
};

/**
 * Draws the section with the given settings laid over the defaults.
 */
function open(settings: Partial<SequenceSettings> = {}) {
  const { app } = playWindow([], { windowsCertificates: async () => null });
  // `flushSync` makes React render before `set` returns. The new settings are merged over the
  // present ones, so a test names only what it changes.
  const set = (changed: Partial<SequenceSettings>) =>
    flushSync(() => app.set(choices, { settings: { ...app.get(choices).settings, ...changed } }));
  set(settings);
  const host = draw(app, <Section />);
  // Matches the start of the label, because a label may go on, as « Protéger par mot de passe
  // (AES-256) » does. The cast hides a missing box: a misspelt label shows up as an error on the
  // first use of the result.
  const box = (label: string) =>
    [...host.querySelectorAll<HTMLLabelElement>('label.choice')]
      .find(({ textContent }) => textContent?.startsWith(label))
      ?.querySelector('input') as HTMLInputElement;
  return {
    host,
    box,
    set,
    chosen: () => app.get(choices),
    /** Whether it is ticked, and why it can't be. */
    state: (label: string) => [
      box(label).checked,
      box(label).disabled ? box(label).closest('.batch-operation')?.getAttribute('title') : '',
    ],
    // Accepts either the aria-label or the whole text of a button. When none matches nothing is
    // clicked, and it is the expectation after it that fails.
    press: (name: string) =>
      flushSync(() =>
        [...host.querySelectorAll('button')]
          .find(button => [button.getAttribute('aria-label'), button.textContent].includes(name))
          ?.click(),
      ),
  };
}

test('an operation with a dialog is chosen once that is answered, and waits while the format doesn’t allow it', async () => {
  const { box, chosen, set, state } = open();
  // The click alone must not tick the box: after « Annuler » the option is still null, and the
  // tick follows the option.
  box('Filigrane').click();
  await answer('Prêts à l’emploi', 'Annuler');
  expect([state('Filigrane'), chosen().settings.watermark]).toEqual([[false, ''], null]);
  box('Filigrane').click();
  await answer('Prêts à l’emploi', 'Appliquer');
  expect([state('Filigrane'), chosen().settings.watermark]).toMatchObject([[true, ''], { text: 'CONFIDENTIEL' }]);

  // The watermark isn't cleared by a format that can't take it. The box shows unticked and
  // disabled for docx, then ticked again for pdf without the dialog being answered a second time.
  set({ output: 'docx' });
  expect(state('Filigrane')).toEqual([false, 'Uniquement pour un résultat en PDF']);
  set({ output: 'pdf' });
  expect(state('Filigrane')).toEqual([true, '']);
  // Unticking asks nothing, so a flushed click is enough and the option is null on the next line.
  flushSync(() => box('Filigrane').click());
  expect(chosen().settings.watermark).toBeNull();
});

test('a protected file can’t be signed, and the password goes nowhere else', async () => {
  const { box, chosen, state, host } = open();
  box('Protéger par mot de passe').click();
  // Both fields have to be there before the loop, since `querySelectorAll` returns a fixed list
  // and a field drawn later would be left out.
  await vi.waitFor(() => expect(document.querySelectorAll('[role=dialog] [type=password]')).toHaveLength(2));
  for (const field of document.querySelectorAll<HTMLInputElement>('[role=dialog] [type=password]'))
    await type(field, 'secret');
  await answer('Mot de passe d’ouverture', 'Appliquer');
  expect(chosen().security).toMatchObject({ userPassword: 'secret' });
  expect(state('Signer')).toEqual([false, 'Un PDF protégé par mot de passe ne peut pas être signé']);
  // The section may say that there is a password, but its markup must not contain the word that
  // was typed.
  expect([host.innerHTML.includes('secret'), host.textContent]).toEqual([
    false,
    expect.stringContaining('mot de passe d’ouverture'),
  ]);
});

test('the chosen operations change places, and the button that moves one keeps the focus', () => {
  // Three operations are on and no order is given, so the first list shows the usual order.
  const { press, chosen, set, host } = open({ grayscale: true, watermark: DEFAULT_WATERMARK, removeTags: true });
  const list = () => Array.from(host.querySelectorAll('.batch-order li > span'), ({ textContent }) => textContent);
  expect(list()).toEqual(['1. Filigrane', '2. Niveaux de gris', '3. Supprimer les balises']);
  press('Monter Niveaux de gris');
  expect(list()).toEqual(['1. Niveaux de gris', '2. Filigrane', '3. Supprimer les balises']);
  // Now that it is first, the entry has its focus on the button that moves it down, so someone on
  // the keyboard can go on from there.
  expect(document.activeElement?.getAttribute('aria-label')).toBe('Descendre Niveaux de gris');
  // Its tags are needed.
  set({ pdfua: true });
  // `removeTags` is still true in the settings: the operation only drops out of the list, and the
  // two others keep the order chosen by hand.
  expect(list()).toEqual(['1. Niveaux de gris', '2. Filigrane']);
  press('Ordre habituel');
  // Going back to the usual order stores null, not a copy of that order.
  expect([list(), chosen().settings.order]).toEqual([['1. Filigrane', '2. Niveaux de gris'], null]);
  set({ grayscale: false });
  // The watermark is still on, but a single operation has nothing to change places with, so no
  // list is shown.
  expect(list()).toEqual([]);
});

test('a protected PDF is not inserted, and the one that was chosen before stays', async () => {
  const files = { 'serrure.pdf': protectedByQpdf(handmade('A'), '', ['256']), 'annexe.pdf': handmade('A B') };
  // Read by `pickImages` when it is called, so assigning it between two clicks makes the same
  // window pick another file.
  let next: keyof typeof files = 'serrure.pdf';
  const pickImages = async () => [{ name: next, path: `/${next}`, bytes: files[next] }];
  const { app } = playWindow([], { pickImages });
  const value: BatchInsert = { name: 'garde.pdf', bytes: handmade('A'), pageCount: 1, position: 'start', after: 1 };
  const onApply = vi.fn();
  const dialog = draw(app, <InsertPagesDialog value={value} onApply={onApply} onClose={() => {}} />);
  const choose = () => dialog.querySelector<HTMLElement>('.batch-file-choice button')?.click();
  choose();
  await vi.waitFor(() => expect(dialog.textContent).toContain('Ce PDF est protégé'));
  // The refusal leaves the former choice on show, and the dialog is still usable for another try.
  expect(dialog.textContent).toContain('garde.pdf — 1 page(s)');

  next = 'annexe.pdf';
  choose();
  await vi.waitFor(() => expect(dialog.textContent).toContain('annexe.pdf — 2 page(s)'));
  // The comma is read as a decimal sign, and 2.6 becomes 3, a whole page. The value came in with
  // position 'start' and no radio button is clicked, yet it is applied as 'after'.
  await type(dialog.querySelector('[role=spinbutton]') as HTMLInputElement, '2,6');
  await answer('annexe', 'Appliquer');
  expect(onApply.mock.lastCall?.[0]).toMatchObject({ name: 'annexe.pdf', pageCount: 2, position: 'after', after: 3 });
});

test('a stamp that has left the library can still be placed, within bounds', async () => {
  const value: BatchStamp = { ...DEFAULT_BATCH_STAMP, preset: { id: 'perso-gone', label: 'Mairie' } };
  const onApply = vi.fn();
  const dialog = draw(playWindow().app, <BatchStampDialog value={value} onApply={onApply} onClose={() => {}} />);
  // The name comes from the preset carried by the value, as the library has no stamp with this id.
  expect(dialog.querySelector('option')?.text).toBe('Mairie');
  const fields = [...dialog.querySelectorAll<HTMLInputElement>('input:not([type=radio])')];
  // Relies on the order of the inputs in the dialog once the radio buttons are left out; a field
  // added before these would shift all three.
  const [margin, scale, range] = fields as [HTMLInputElement, HTMLInputElement, HTMLInputElement];
  await type(margin, '150');
  await type(scale, '1000');
  // A range that runs backwards is refused: the message appears and the button is disabled.
  await type(range, '5-3');
  const button = dialog.querySelector<HTMLButtonElement>('.primary');
  expect([button?.disabled, dialog.querySelector('.trouble')?.textContent]).toEqual([
    true,
    'Pages incomprises : écrivez par exemple 1, 3-5.',
  ]);
  // Page 400 is accepted, as only the writing of the range is judged here.
  await type(range, '2, 400');
  await type(scale, '');
  // A disabled button ignores clicks, so the call expected below also proves that it was enabled
  // again. The margin typed as 150 arrives as 100, and the scale, emptied after 1000, arrives as
  // 100.
  button?.click();
  expect(onApply.mock.lastCall).toEqual([{ ...value, margin: 100, scale: 100, pages: 'range', range: '2, 400' }]);
});
