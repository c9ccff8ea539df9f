import { expect, test } from 'vitest';
import { answer } from '../../../../../test/answer';
import { handmade } from '../../../../../test/fixtures/handmade';
import { protectedByQpdf } from '../../../../../test/pdfReaders';
import { playDocuments } from '../../../../../test/playDocuments';
import { ALL_PERMISSIONS } from '../../../../core/pdf/encryption/permissions';
import { addFiles } from './addFiles';
import { takeable } from './takeable';

const secured = (password: string, ...options: string[]) => ({
  name: 'b.pdf',
  bytes: protectedByQpdf(handmade('X'), password, ['256', ...options]),
});

test.each([
  ['is not protected', () => ({ name: 'b.pdf', bytes: handmade('X') })],
  ['everybody may open and change', () => secured('')],
  ['is no PDF', () => ({ name: 'b.pdf', bytes: new TextEncoder().encode('%PDF-1.7 /Encrypt') })],
])('a file that %s is taken as it is', async (_, make) => {
  const file = make();
  expect(await takeable(playDocuments().app, file)).toBe(file);
});

test('a file of which nobody knows the passwords stays out, and its name and the reason are said', async () => {
  const { app, open, state, said } = playDocuments();
  await open('/a.pdf', handmade('A'));
  const adding = addFiles(app, [secured('jamais')]);
  await answer('« b.pdf » est protégé', 'Ouvrir', 'faux');
  await answer('Mot de passe incorrect', 'Annuler');
  await adding;
  expect([said(), state().dirty]).toEqual(['« b.pdf » reste de côté : il est protégé par un mot de passe.', false]);

  const forbidden = addFiles(app, [secured('', '--modify=none', '--extract=n')]);
  await answer('« b.pdf » a limité', 'Laisser ce fichier');
  await forbidden;
  expect([said(), state().dirty]).toEqual([expect.stringMatching(/« b.pdf » reste .*modification.* copie/), false]);
});

test('who cancels right after choosing a protected file is not asked for its password', async () => {
  const ending = new AbortController();
  const taking = takeable(playDocuments().app, secured('jamais'), ending.signal);
  ending.abort(new Error('annulé'));
  await expect(taking).rejects.toThrow('annulé');
  expect(document.querySelector('[role=dialog]')).toBeNull();
});

test('a password is asked for once, and what it has lifted is allowed in the document', async () => {
  const { app, open, state, said } = playDocuments();
  await open('/a.pdf', handmade('A'));
  const files = [secured('clef', '--modify=none'), secured('clef', '--extract=n'), secured('', '--print=none')];
  const adding = addFiles(app, files);
  await answer('« b.pdf » est protégé', 'Ouvrir', 'clef');
  await answer('a limité ce que vous pouvez en faire', 'Lever les restrictions', 'owner');
  await adding;
  expect([state().pages.length, state().sources.map(({ rights }) => rights)]).toEqual([4, [null, null, null, null]]);
  await app.doc.build();

  expect(said()).toMatch(/^Des pages viennent d’un fichier protégé, mais ce document ne l’est pas/);
  const security = { userPassword: 'lire', ownerPassword: '', permissions: ALL_PERMISSIONS };
  app.doc.updateExtras(extras => ({ ...extras, security }));
  await addFiles(app, [secured('clef')]);
  expect(said()).toBe('1 page(s) ajoutée(s) depuis b.pdf');
});
