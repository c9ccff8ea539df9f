/*
 * Tests the dialog through the controls a user sees, and the removing commands through the state
 * of a window. `openDialog` draws the dialog and returns helpers that find controls by their
 * names. Clicks run in `flushSync`, so React has redrawn before the next line looks at the result.
 */
import { flushSync } from 'react-dom';
import { expect, test, vi } from 'vitest';
import { type } from '../../../../../test/answer';
import { draw } from '../../../../../test/draw';
import { playWindow } from '../../../../../test/playWindow';
import {
  DEFAULT_HEADER_FOOTER,
  EMPTY_BAND,
  type HeaderFooterSettings,
} from '../../../../core/decorations/headerFooter';
import { headerFooterTemplates } from '../../../state/decorations/headerFooterTemplates';
import { documentState } from '../../../state/document/document';
import { HeaderFooterDialog } from './HeaderFooterDialog';
import { removeBates, removeHeaderFooter } from './setHeaderFooter';

/**
 * Closing does nothing here, so the dialog stays drawn after it applies and the helpers go on
 * working.
 */
function openDialog(value: HeaderFooterSettings | null) {
  const applied = vi.fn();
  const box = draw(playWindow([]).app, <HeaderFooterDialog value={value} onApply={applied} onClose={() => {}} />);
  // The aria-label goes before the text, so icon buttons are found as well. Undefined for no
  // match, which lets a test check that a button is absent.
  const button = (name: string) =>
    [...box.querySelectorAll('button')].find(found => (found.getAttribute('aria-label') ?? found.textContent) === name);
  return {
    button,
    press: (name: string) => flushSync(() => (button(name) as HTMLElement).click()),
    tick: (name: string) =>
      flushSync(() => [...box.querySelectorAll('label')].find(label => label.textContent === name)?.click()),
    field: (name: string) => box.querySelector(`[aria-label="${name}"]`) as HTMLInputElement,
    // Six texts, header before footer, joined by bars: A at the right of the header and B in the
    // middle of the footer read `||A||B|`.
    sample: () => Array.from(box.querySelectorAll('.sample-page span'), ({ textContent }) => textContent).join('|'),
    // Presses the apply button and returns the settings that the caller got.
    applied: () => {
      flushSync(() => (button('Appliquer') as HTMLElement).click());
      return applied.mock.lastCall?.[0] as HeaderFooterSettings;
    },
  };
}

test('a section gets texts of its own, with a number where the pointer was last', async () => {
  const { button, press, tick, field, sample, applied } = openDialog(null);
  expect(button('Supprimer')).toBeUndefined();
  press('Ajouter la section');
  // A new section starts out linked, so its texts can't be edited and take no tokens.
  expect([button('Numéro Bates')?.disabled, field('En-tête Gauche').readOnly]).toEqual([true, true]);
  tick('Lier à la précédente');
  // The focus sets the slot; without it the number would go to the middle of the footer.
  flushSync(() => field('En-tête Droite').focus());
  await type(field('En-tête Droite'), 'Annexe ');
  press('Numéro Bates');
  // The new section begins at page 2, so the sample has moved there and the counter shows 2.
  expect(sample()).toBe('||Annexe VEXA-000002||Page 2 sur 12|');
  press('Section précédente');
  expect(sample()).toBe('||||Page 1 sur 12|');

  const { sections, ...rest } = applied();
  // The text typed in the section must not have reached the settings of the first part.
  expect(rest).toEqual(DEFAULT_HEADER_FOOTER);
  expect(sections).toMatchObject([{ start: 2, linked: false, header: { ...EMPTY_BAND, right: 'Annexe {bates}' } }]);
});

test('a template takes the place of everything', () => {
  // Has no top margin of its own and no sections, so anything left over from the old draft would
  // fail the comparison.
  const kept = { ...DEFAULT_HEADER_FOOTER, size: 12, range: { from: 2, to: 5 } };
  headerFooterTemplates.change(() => [{ name: 'Arrêté', value: kept }]);
  const { press, applied } = openDialog({
    ...DEFAULT_HEADER_FOOTER,
    marginTop: 50,
    sections: [{ ...DEFAULT_HEADER_FOOTER, start: 4 }],
  });
  // Selects the section first, so the template is picked while the draft points at something the
  // template lacks.
  press('Section suivante');
  const list = document.querySelector('select') as HTMLSelectElement;
  list.value = '1';
  // Setting the value from code fires no event, and React hears a change only if it bubbles.
  flushSync(() => list.dispatchEvent(new Event('change', { bubbles: true })));
  expect(applied()).toEqual(kept);
});

test('the header and its Bates number are removed, each in one step of undo', () => {
  const { app, said } = playWindow();
  const present = () => app.get(documentState).extras.headerFooter;
  const numbered = { ...DEFAULT_HEADER_FOOTER, header: { ...EMPTY_BAND, right: 'Pièce {bates}' } };
  app.doc.updateExtras(extras => ({ ...extras, headerFooter: numbered }));

  removeBates(app);
  // The space before the token goes with it.
  expect(present()).toEqual({ ...numbered, header: { ...EMPTY_BAND, right: 'Pièce' } });
  expect(said()).toContain('Numéro Bates retiré');
  removeHeaderFooter(app);
  expect(present()).toBeNull();
  // One undo for each removal, back to the header with its number.
  app.doc.undo();
  app.doc.undo();
  expect(present()).toEqual(numbered);

  app.doc.updateExtras(extras => ({
    ...extras,
    headerFooter: { ...numbered, header: EMPTY_BAND, footer: { ...EMPTY_BAND, right: '{bates2}' } },
  }));
  // The token was the only text, so nothing is left to show and the whole header and footer
  // becomes null, not a set of empty texts.
  removeBates(app);
  expect(present()).toBeNull();
});
