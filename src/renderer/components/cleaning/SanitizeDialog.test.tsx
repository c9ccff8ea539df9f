/*
 * Plays the cleaning dialog through its labels and buttons, as a user would, and checks the
 * options it hands over and the counts it shows. The open helper draws the dialog with mocked
 * callbacks and returns the few gestures the tests need.
 */
import { expect, test, vi } from 'vitest';
import { draw } from '../../../../test/draw';
import { playWindow } from '../../../../test/playWindow';
import type { SanitizeInventory, SanitizeOptions } from '../../../core/cleaning/sanitizing';
import { PROPOSED, SanitizeDialog } from './SanitizeDialog';

const FOUND: SanitizeInventory = {
  metadata: true,
  scripts: 0,
  attachments: 1,
  links: 2,
  internalLinks: 0,
  comments: 0,
  bookmarks: 0,
  destinations: 2,
  fields: 3,
  hiddenLayers: 0,
  croppedPages: 0,
  searchIndex: false,
  alternates: 0,
};

function open(props: { value?: SanitizeOptions; inventory?: SanitizeInventory } = {}) {
  const onSanitize = vi.fn();
  const onClose = vi.fn();
  const host = draw(playWindow().app, <SanitizeDialog {...props} onSanitize={onSanitize} onClose={onClose} />);
  // Compares only the beginning, because labels end in a count once there is an inventory.
  const find = (words: string) =>
    [...host.querySelectorAll<HTMLElement>('label, button')].find(({ textContent }) => textContent?.startsWith(words));
  return {
    host,
    onClose,
    // Waits after each click, so that the dialog is drawn anew before the next label is looked up;
    // the second click may need a box that the first one has enabled.
    async press(...labels: string[]) {
      for (const label of labels) {
        find(label)?.click();
        await new Promise(setImmediate);
      }
    },
    isTicked: (label: string) => find(label)?.querySelector('input')?.checked,
    // The values of the list are positions: '2' is the third entry of FORM_FIELDS, 'remove'.
    async choose(value: string) {
      const list = host.querySelector('select') as HTMLSelectElement;
      list.value = value;
      list.dispatchEvent(new Event('change', { bubbles: true }));
      await new Promise(setImmediate);
    },
    /** What the answer would be; nothing while there is none. */
    given() {
      // Forgets earlier answers, so that a refused click gives undefined and not the options of
      // the previous call.
      onSanitize.mockClear();
      find('Nettoyer et enregistrer')?.click();
      return onSanitize.mock.lastCall?.[0];
    },
  };
}

test('links within the document go only with the others, and who has chosen nothing gets no copy', async () => {
  const { press, isTicked, choose, given, onClose } = open();
  // The array is filled from left to right: given() clicks first, and the count then shows that
  // this click has closed the dialog.
  expect([given(), onClose.mock.calls.length]).toEqual([PROPOSED, 1]);

  // The second box is disabled until the first is ticked, so the order of the labels matters.
  await press('Liens vers', 'Aussi les liens');
  expect(given()).toMatchObject({ links: true, allLinks: true });
  await press('Liens vers');
  expect([isTicked('Aussi les liens'), given()]).toEqual([false, expect.objectContaining({ links: false })]);

  await press('Tout sélectionner');
  expect(given()).toMatchObject({ croppedContent: true, alternates: true, formFields: 'flatten' });
  await press('Tout désélectionner');
  expect(given()).toBeUndefined();
  await choose('2');
  // The earlier 'flatten' and the optional choices must be gone: only the three plain flags and
  // the new form choice remain.
  expect(given()).toEqual({ metadata: false, javascript: false, attachments: false, formFields: 'remove' });
});

test('counts stand beside what they are of', () => {
  const { host } = open({ inventory: FOUND });
  // Takes the parenthesis at the very end of a label, which skips explanations such as the one in
  // the label for links within the document. The form field label also contains the texts of its
  // options, so there the count is followed directly by 'gardés'.
  const counts = Array.from(
    host.querySelectorAll('label'),
    ({ textContent }) => / \([^()]+\)(?=$|gardés)/.exec(`${textContent}`)?.[0],
  );
  expect(counts.map(count => count?.trim())).toEqual([
    '(présentes)',
    '(aucun)',
    '(1 trouvé)',
    '(2 trouvés)',
    '(aucun)',
    '(aucun)',
    '(aucun)',
    '(2 trouvées)',
    '(aucun)',
    '(aucun)',
    '(aucun)',
    '(aucune)',
    '(3 trouvés)',
  ]);
});
