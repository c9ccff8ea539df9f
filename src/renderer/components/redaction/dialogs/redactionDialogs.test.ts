import { expect, onTestFinished, test, vi } from 'vitest';
import { answer } from '../../../../../test/answer';
import { handmade } from '../../../../../test/fixtures/handmade';
import { playDocuments } from '../../../../../test/playDocuments';
import type { Rect } from '../../../../core/geometry/geometry';
import { CRPA_CODES } from '../../../../core/redaction/codeSets';
import { addRedactions } from '../../../../core/redaction/zones';
import { loadRedactionStyle } from '../../../state/redaction/redactionStyle';
import { selectOnPage } from '../../../state/selection';
import { redactionDialogsFeature } from './feature';
import { changeCodeSets, loadCodeSets } from './storedCodes';

const ZONE: Rect = [20, 160, 120, 180];

/** With one zone on the first page, which is selected. */
async function play(pdf: Uint8Array) {
  const played = playDocuments([redactionDialogsFeature]);
  const { app, open, state } = played;
  await open('/a.pdf', pdf);
  const pageId = state().pages[0]?.id ?? '';
  app.doc.update(pages => addRedactions(pages, pageId, [ZONE], '', undefined, { fill: [1, 0, 0] }));
  selectOnPage(app, 'content', { pageId, redactionIndex: 0 });
  return { ...played, pageId };
}

const tick = (words: string) =>
  vi.waitFor(() => {
    const label = [...document.querySelectorAll('label')].find(({ textContent }) => textContent?.startsWith(words));
    (label as HTMLLabelElement).click();
  });

test('chosen codes become the text of the zone, and what stays the same is no step of undo', async () => {
  const { app, state, said } = await play(handmade('A'));
  app.command('redactStyle');
  await tick('L311-5 2° procédure');
  await tick('L311-6 1° vie privée');
  await answer('Codes', 'Texte de la zone sélectionnée');
  await tick('Apparence propre');
  await answer('Codes', 'Appliquer');
  expect(state().pages[0]).toMatchObject({ redactionTexts: ['L311-6 1° vie privée, L311-5 2° procédure'] });
  expect(state().pages[0]).not.toHaveProperty('redactionLooks');
  expect([state().extras.redactionStyle, said()]).toEqual([loadRedactionStyle(), expect.stringContaining('Apparence')]);

  const { snapshot } = state();
  app.command('redactStyle');
  await answer('Codes', 'Appliquer');
  expect(state().snapshot).toBe(snapshot);
});

test('a new set of codes is kept at once, and bears a name of its own', async () => {
  const { app } = await play(handmade('A'));
  const own = () => loadCodeSets().slice(1);
  app.command('redactStyle');
  await answer('Codes', 'Nouveau jeu…');
  await answer('Nom du nouveau', 'OK', ' RH ');
  await answer('Aucun code', 'Renommer ce jeu…');
  await answer('Nouveau nom', 'OK', loadCodeSets()[0]?.name);
  await vi.waitFor(() => expect(document.querySelector('[role=status]')?.textContent).toContain('déjà'));
  await answer('Aucun code', 'Nouveau jeu…');
  await answer('Nom du nouveau', 'OK', 'rh');
  await vi.waitFor(() => expect(document.querySelector('[role=status]')?.textContent).toContain('« rh »'));
  await answer('Codes', 'Annuler');
  expect(own()).toEqual([{ name: 'RH', codes: [] }]);
});

test('sets that earlier versions gave one name are told apart, and all stay', () => {
  const set = { name: 'Mes codes', codes: [] };
  localStorage.setItem('quorvin-pdf.redaction-codes', JSON.stringify([set, set]));
  onTestFinished(() => localStorage.clear());
  changeCodeSets(sets => [...sets, { name: 'RH', codes: [] }]);
  expect(loadCodeSets().map(({ name }) => name)).toEqual([CRPA_CODES.name, 'Mes codes', 'Mes codes (2)', 'RH']);
});

test('a zone is repeated where one sees it, also on pages that are turned or smaller', async () => {
  const boxes = { B: '/MediaBox[0 0 300 100]', C: '/Rotate 180', D: '/MediaBox[0 0 10 10]' };
  const { app, state, said } = await play(handmade('A B C D E', boxes));
  app.command('redactPages');
  await answer('la même place', 'Marquer 4 page(s)');
  expect(state().pages.map(({ redactions }) => redactions)).toEqual([
    [ZONE],
    [[20, 60, 120, 80]],
    [[180, 20, 280, 40]],
    [],
    [ZONE],
  ]);
  expect([state().pages[4]?.redactionLooks, said()]).toEqual([
    [{ fill: [1, 0, 0] }],
    expect.stringContaining('3 autre'),
  ]);

  app.doc.undo();
  app.command('redactPages');
  await tick('La page entière');
  await tick('Page affichée');
  await answer('la même place', 'Marquer 1 page(s)');
  expect(state().pages[0]?.redactions).toEqual([ZONE, [0, 0, 300, 200]]);
});
