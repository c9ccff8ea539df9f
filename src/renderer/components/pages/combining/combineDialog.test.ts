import { expect, test, vi } from 'vitest';
import { answer, type } from '../../../../../test/answer';
import { handmade } from '../../../../../test/fixtures/handmade';
import { pdfReaders, protectedByQpdf } from '../../../../../test/pdfReaders';
import { playDocuments } from '../../../../../test/playDocuments';
import { watchQuestions } from '../../../../../test/workersInNode';
import type { Desktop } from '../../../../bridge/contract';
import { combiningFeature } from './feature';

// There is no canvas here.
vi.mock('../../kit/pages/PageCanvas', () => ({ PageCanvas: () => null }));

const portfolio = handmade('Couverture', {
  catalog: '/Collection<<>>/Names<</EmbeddedFiles<</Names[(k)@file]>>>>',
  file: '<</F(devis.pdf)/EF<</F @data>>>>',
  data: `<<>> stream ${Buffer.from(handmade('D')).toString('latin1')}`,
});

type Played = ReturnType<typeof playDocuments>;

async function play(
  files: Record<string, Uint8Array>,
  prepare?: (played: Played) => Promise<void>,
  members?: Partial<Desktop>,
) {
  const played = playDocuments([combiningFeature], {
    pickPaths: async () => Object.keys(files).map(name => `/${name}`),
    ...members,
  });
  for (const [name, bytes] of Object.entries(files)) played.files.set(`/${name}`, bytes);
  await played.ready();
  await prepare?.(played);
  played.app.command('add');
  await answer('Combiner des fichiers', 'Ajouter des fichiers…');
  const dialog = document.querySelector('.combine') as HTMLElement;
  const field = (name: string) => dialog.querySelector(`[aria-label="Pages de ${name}"]`) as HTMLInputElement;
  return {
    ...played,
    dialog,
    rows: () => [...dialog.querySelectorAll('li')].map(row => row.textContent),
    field,
    range: (name: string, text: string) => type(field(name), text),
    atRest: () => vi.waitFor(() => expect(dialog.querySelector('[inert]')).toBeNull()),
    press: (key: string, on: Element = dialog, altKey = false) =>
      on.dispatchEvent(new KeyboardEvent('keydown', { key, altKey, bubbles: true, cancelable: true })),
  };
}

test('no choice is lost while files are being put right, and the dialog goes once they are combined', async () => {
  const { dialog, rows, range, press, field, said, state, atRest, app } = await play({
    'a.pdf': handmade('A1 A2'),
    'abîmé.pdf': new TextEncoder().encode('%PDF-1.7'),
    'Client.pdf': portfolio,
    'secret.pdf': protectedByQpdf(handmade('S1 S2'), 'clef', ['256']),
  });
  await vi.waitFor(() =>
    expect(rows()).toEqual([
      '1.a.pdf2 page(s)',
      '2.abîmé.pdfCe fichier n’est pas un PDF, ou il est trop endommagé.',
      '3.Client › devis.pdf1 page(s)',
      '4.secret.pdfprotégé',
    ]),
  );
  await answer('1 fichier illisible : abîmé.pdf.', 'Retirer les fichiers illisibles');
  await vi.waitFor(() => expect(dialog.textContent).toContain('Laissé(s) de côté : abîmé.pdf.'));

  await range('a.pdf', '3');
  expect(rows()[0]).toContain('2 page(s) (« 3 »)');
  press('g', field('a.pdf'), true);
  expect(said()).toBe('');
  await range('a.pdf', '2');
  await range('secret.pdf', '1—7');

  press('g', field('a.pdf'), true);
  await answer('« secret.pdf » est protégé', 'Annuler');
  await atRest();
  expect(dialog.textContent).toContain('« secret.pdf » reste de côté');
  press('g', field('a.pdf'), true);
  await answer('« secret.pdf » est protégé', 'Ouvrir', 'clef');
  await atRest();
  expect(rows()[2]).toContain('2 page(s) (« 1-7 »)');
  await range('secret.pdf', '2—');

  press('g', field('a.pdf'), true);
  await vi.waitFor(() => expect(document.querySelector('.combine')).toBeNull());
  expect(state().file?.name).toBe('Fusion.pdf');
  expect(pdfReaders((await app.doc.build()).bytes).pages()).toEqual(['A2', 'D', 'S2']);
  expect(said()).toMatch(/^Des pages viennent d’un fichier protégé, mais ce document ne l’est pas/);
});

test('another kind of file is converted when the files are combined, and only once', async () => {
  const webToPdf = vi.fn(async () => ({ bytes: handmade('W1 W2') }));
  const text = (text: string) => new TextEncoder().encode(text);
  const files = { 'a.pdf': handmade('A'), 'vide.html': text(''), 'Page.html': text('<p>') };
  const { app, dialog, rows, range, press, atRest, state } = await play(files, undefined, { webToPdf });
  await vi.waitFor(() =>
    expect(rows()).toEqual(['1.a.pdf1 page(s)', '2.vide.htmlà convertir', '3.Page.htmlà convertir']),
  );
  press('g', dialog, true);
  await vi.waitFor(() => expect(dialog.textContent).toContain('« vide.html » n’a pas pu être converti'));
  await atRest();
  expect(rows()[2]).toBe('3.Page.html2 page(s)');

  await answer('1 fichier illisible', 'Retirer les fichiers illisibles');
  await range('Page.html', '2');
  press('g', dialog, true);
  await vi.waitFor(() => expect(state().file?.name).toBe('Fusion.pdf'));
  expect(pdfReaders((await app.doc.build()).bytes).pages()).toEqual(['A', 'W2']);
  expect(webToPdf).toHaveBeenCalledOnce();
});

test('a choice that took work is not thrown away by a key or a click beside it', async () => {
  const { dialog, rows, range, press, field } = await play({ 'a.pdf': handmade('A1 A2'), 'b.pdf': handmade('B') });
  await vi.waitFor(() => expect(rows()[1]).toContain('1 page(s)'));
  const veil = dialog.closest('.dialog-veil') as HTMLElement;
  for (const type of ['mousedown', 'mouseup', 'click']) veil.dispatchEvent(new MouseEvent(type, { bubbles: true }));
  expect(dialog.isConnected).toBe(true);

  await range('a.pdf', '2');
  press('Enter', field('b.pdf'));
  await vi.waitFor(() => expect(dialog.querySelector('[aria-current=true]')?.textContent).toContain('b.pdf'));
  expect(dialog.querySelector('[inert]')).toBeNull();
  press('Escape');
  await answer('Abandonner cette combinaison ?', 'Continuer');
  expect(dialog.isConnected).toBe(true);
  await range('a.pdf', '');
  press('Escape');
  await vi.waitFor(() => expect(dialog.isConnected).toBe(false));
});

test('the document itself can be chosen, and the user is told that its unsaved changes are not in what is taken', async () => {
  const bytes = handmade('A B');
  const { dialog, rows, press, atRest, state } = await play(
    { 'a.pdf': bytes, 'b.pdf': bytes },
    async ({ open, reverse }) => {
      await open('/a.pdf', bytes);
      reverse();
    },
  );
  await vi.waitFor(() => expect(rows()).toEqual(['1.a.pdf (version enregistrée)2 page(s)', '2.b.pdf2 page(s)']));
  expect(dialog.textContent).toContain('Les documents modifiés sont pris dans leur version enregistrée.');
  press('g', dialog, true);
  await answer('a.pdf. Ce que vous y avez caviardé ou corrigé depuis est encore lisible.', 'Annuler');
  await atRest();
  expect(state().file?.name).toBe('a.pdf');
});

test('when a file changes after its pages were chosen, the user looks at them again', async () => {
  const { dialog, rows, range, press, files, state, atRest } = await play({ 'a.pdf': handmade('A B') });
  await vi.waitFor(() => expect(rows()).toEqual(['1.a.pdf2 page(s)']));
  await range('a.pdf', '2');
  files.set('/a.pdf', handmade('X Y Z'));
  press('g', dialog, true);
  await vi.waitFor(() => expect(dialog.textContent).toContain('« a.pdf » a changé depuis'));
  await atRest();
  expect([rows(), state().pages.length]).toEqual([['1.a.pdf3 page(s)'], 0]);
  press('g', dialog, true);
  await vi.waitFor(() => expect(state().pages).toHaveLength(1));
});

test('a file that comes from the disk once the dialog has gone is not read', async () => {
  const { dialog, platform, press, rows } = await play({ 'a.pdf': handmade('A') });
  await vi.waitFor(() => expect(rows()[0]).toContain('1 page(s)'));
  const read = watchQuestions('fileFacts', 'read');
  let arrive = () => {};
  const { readFile } = platform;
  vi.spyOn(platform, 'readFile').mockImplementation(async path => {
    await new Promise<void>(done => {
      arrive = done;
    });
    return readFile(path);
  });
  await answer('Combiner des fichiers', 'Ajouter des fichiers…');
  await vi.waitFor(() => expect(platform.readFile).toHaveBeenCalled());
  press('Escape');
  await vi.waitFor(() => expect(dialog.isConnected).toBe(false));
  arrive();
  await new Promise(done => setTimeout(done));
  expect(read).toEqual([]);
});

test('an open document that is among the files is not put into itself, unless the user says so', async () => {
  const files = { 'a.pdf': handmade('A'), 'b.pdf': handmade('B') };
  const { dialog } = await play(files, ({ open }) => open('/a.pdf', files['a.pdf']));
  const place = () => dialog.querySelector('input[type=radio]:checked')?.closest('label')?.textContent;
  await vi.waitFor(() => expect(place()).toBe('Nouveau document'));
  const end = [...dialog.querySelectorAll('label')].find(({ textContent }) => textContent === 'À la fin');
  end?.querySelector('input')?.click();
  await vi.waitFor(() => expect(place()).toBe('À la fin'));
});
