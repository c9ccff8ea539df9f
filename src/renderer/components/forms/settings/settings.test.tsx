import { flushSync } from 'react-dom';
import { expect, test, vi } from 'vitest';
import { type } from '../../../../../test/answer';
import { draw } from '../../../../../test/draw';
import { handmade, widget } from '../../../../../test/fixtures/handmade';
import { protectedByQpdf } from '../../../../../test/pdfReaders';
import { playDocuments } from '../../../../../test/playDocuments';
import { playWindow } from '../../../../../test/playWindow';
import { DEFAULT_ACCESSIBILITY, saveAccessibility } from '../../../state/accessibility';
import { loadAutoFill, saveAutoFill } from '../../../state/forms/autoFill';
import { loadFormSettings, saveFormSettings } from '../../../state/forms/formSettings';
import { pressedCommands } from '../../../state/frame/pressedCommands';
import { ribbonInputs } from '../../../state/frame/ribbonInputs';
import { formFillingFeature } from '../filling/feature';
import { AutoFillDialog } from './AutoFillDialog';
import { formSettingsFeature } from './feature';

/** As another tab stores it. */
function store(settings: object) {
  const key = 'ostrel.formulaires';
  localStorage.setItem(key, JSON.stringify(settings));
  dispatchEvent(new StorageEvent('storage', { key }));
}

test.each([
  [{}, 'rgb(0 55 255 / 11%)', '#c42b1c'],
  [{ highlightColor: 'vert', requiredColor: '#AB00ff' }, 'rgb(0 185 0 / 13%)', '#AB00ff'],
  [{ highlightColor: 'constructor', requiredColor: '#f00' }, 'rgb(0 55 255 / 11%)', '#c42b1c'],
  [{ highlightColor: 'perso', customColor: '#102030' }, 'rgb(0 17 34 / 42%)', '#c42b1c'],
  [{ highlightColor: 'perso', customColor: 'orange' }, 'rgb(255 155 0 / 20%)', '#c42b1c'],
])('the look of fields by %o', (settings, highlight, required) => {
  playWindow([formSettingsFeature]);
  store(settings);
  const { style } = document.documentElement;
  const look = () => ['highlight', 'required'].map(name => style.getPropertyValue(`--field-${name}`));
  expect(look()).toEqual([highlight, required]);

  saveAccessibility({ ...DEFAULT_ACCESSIBILITY, colors: 'contrast', contrast: 'yellowOnBlack' });
  expect(look()).toEqual([expect.stringContaining('#ffff00 22%'), '#ffff00']);
  saveAccessibility(DEFAULT_ACCESSIBILITY);
});

test('a kind that is chosen is highlighted at once and in the next window, other settings stay', () => {
  store({ highlightOnOpen: false, detectTooltips: true });
  const { app } = playWindow([formSettingsFeature]);
  const isOn = () => app.get(pressedCommands)('highlightFields');
  expect(isOn()).toBe(false);
  app.get(ribbonInputs).setHighlightKind?.('required');
  expect([isOn(), playWindow([formSettingsFeature]).app.get(ribbonInputs).highlightKind]).toEqual([true, 'required']);
  expect(loadFormSettings()).toMatchObject({ highlightOnOpen: false, detectTooltips: true });
});

test('the dialog finds answers whatever their case, and forgets one or all', async () => {
  saveAutoFill({ enabled: true, numbers: true, answers: ['Paris', 'Lyon', 'PARIS 12'] });
  const host = draw(playWindow().app, <AutoFillDialog onClose={() => {}} />);
  const press = (label: string) =>
    flushSync(() => [...host.querySelectorAll('button')].find(({ textContent }) => textContent === label)?.click());
  await type(host.querySelector('input[type=search]') as HTMLInputElement, 'paris ');
  expect(Array.from(host.querySelectorAll('li > span'), ({ textContent }) => textContent)).toEqual([
    'Paris',
    'PARIS 12',
  ]);
  press('Retirer');
  expect(loadAutoFill().answers).toEqual(['Lyon', 'PARIS 12']);
  press('Tout effacer');
  expect([loadAutoFill().answers, host.textContent]).toEqual([[], expect.stringContaining('Aucune réponse retenue.')]);
});

test('the opening tells of fields that wait for an answer, also where the file holds an XFA form beside them', async () => {
  const formOf = (fields: string) =>
    handmade('A', {
      A: `/Annots[${fields}]`,
      name: widget('/FT/Tx/T(nom)'),
      total: widget('/FT/Tx/T(total)/Ff 1'),
      send: widget('/FT/Btn/T(envoi)/Ff 65536'),
      catalog: `/AcroForm<</Fields[${fields}]/XFA @xfa>>`,
      xfa: '<<>> stream <xdp/>',
    });
  const form = formOf('@name @total @send');
  const { open, said } = playDocuments([formFillingFeature]);
  await open('/a.pdf', form);
  expect(said()).toBe('Ouvert : a.pdf');
  await vi.waitFor(() => expect(said()).toContain('contient 1 champ(s) à remplir'));
  await open('/a.pdf', protectedByQpdf(form, '', ['256', '--modify=none']));
  expect(said()).toContain('protégé par son auteur');
  // Nothing can be filled in there, nor in the XFA form.
  await open('/a.pdf', formOf('@total'));
  expect(said()).toBe('Ouvert : a.pdf');
  saveFormSettings({ announce: false });
  await open('/a.pdf', form);
  expect(said()).toBe('Ouvert : a.pdf');
});
