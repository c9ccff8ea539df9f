import { expect, test, vi } from 'vitest';
import { answer } from '../../../../../test/answer';
import { handmade, widget } from '../../../../../test/fixtures/handmade';
import { pdfReaders, protectedByQpdf } from '../../../../../test/pdfReaders';
import { playDocuments } from '../../../../../test/playDocuments';
import { DEFAULT_FLATTEN } from '../../../../core/flattening/flattenChoice';
import { readForms } from '../../../state/forms/forms';
import { saveFlattened } from './saveFlattened';

const FILE = handmade('A B', {
  A: '/Annots[@mark]',
  mark: '<</Type/Annot/Subtype/Square/F 4/Rect[30 40 90 60]/Contents(vu)>>',
});

async function play(bytes = FILE) {
  const played = playDocuments();
  await played.open('/a.pdf', bytes);
  const copy = (path: string, password = '') => pdfReaders(played.files.get(path) as Uint8Array, password);
  return { ...played, copy };
}

test('a copy has what is on the screen; the document, its file and its unsaved mark stay', async () => {
  const { app, reverse, state, said, picks, files, copy } = await play();
  const before = files.get('/a.pdf');
  reverse();
  picks.push('/copie.pdf');
  await saveFlattened(app, DEFAULT_FLATTEN);
  expect(said()).toBe('Copie aplatie enregistrée : /copie.pdf');
  expect([copy('/copie.pdf').pages(), copy('/copie.pdf').carries().comments]).toEqual([['B', 'A'], []]);
  expect([state().dirty, state().file?.location]).toEqual([true, '/a.pdf']);
  // They are read some time after the file was opened.
  await expect.poll(() => state().pages[1]?.annotations).toHaveLength(1);

  picks.push('/a.pdf');
  await Promise.all([saveFlattened(app, DEFAULT_FLATTEN), answer('donnez un autre nom', 'Fermer')]);
  expect(files.get('/a.pdf')).toBe(before);
});

test('fields whose answers no page can show are told, and that they stay', async () => {
  const form = handmade('A', {
    A: '/Annots[@town]',
    catalog: '/AcroForm<</Fields[@town]/DA(/Helv 12 Tf 0 g)/DR<</Font<</Helv @font>>>>>>',
    town: widget('/FT/Ch/T(ville)/Opt[(Lyon)(Nantes)]'),
  });
  const { app, said, picks } = await play(form);
  app.doc.updateExtras(extras => ({ ...extras, formValues: { ville: 'Brest' } }));
  picks.push('/copie.pdf');
  await saveFlattened(app, DEFAULT_FLATTEN);
  expect(said()).toMatch(/pas pu être remplis : ville — ces champs restent modifiables.* : ville$/);
});

test('answers whose end the copy has lost are told', async () => {
  const form = handmade('A', {
    A: '/Annots[@reason]',
    catalog: '/AcroForm<</Fields[@reason]/DA(/Helv 12 Tf 0 g)/DR<</Font<</Helv @font>>>>>>',
    reason: widget('/FT/Tx/Ff 4096/T(motif)'),
  });
  const { app, said, picks } = await play(form);
  await readForms(app);
  app.doc.updateExtras(extras => ({ ...extras, formValues: { motif: 'Pour ma mère. '.repeat(200) } }));
  picks.push('/copie.pdf');
  await saveFlattened(app, DEFAULT_FLATTEN);
  expect(said()).toMatch(/^Copie aplatie enregistrée.* — Réponse\(s\) trop longue\(s\).* : motif\.$/);
});

test('a copy of a protected document is protected as that is', async () => {
  const { app, picks, copy } = await play(protectedByQpdf(FILE, '', ['256', '--extract=n']));
  picks.push('/copie.pdf');
  await saveFlattened(app, DEFAULT_FLATTEN);
  expect(copy('/copie.pdf').qpdf('--show-encryption')).toMatch(/extract for any purpose: not allowed/);
});

test('a copy that can’t be written is tried again at its place, and one of a signed document asks first', async () => {
  const { app, core, state, picks, files } = await play();
  const locked = { ok: false, cause: 'locked', code: 'EBUSY', path: '/copie.pdf' } as const;
  vi.spyOn(core, 'saveCommit').mockResolvedValueOnce(locked as never);
  picks.push('/copie.pdf');
  await Promise.all([saveFlattened(app, DEFAULT_FLATTEN), answer('Le document ouvert n’est pas modifié', 'Réessayer')]);
  expect(files.has('/copie.pdf')).toBe(true);

  Object.assign(state().sources[0] ?? {}, { signatureCount: 1 });
  await Promise.all([saveFlattened(app, DEFAULT_FLATTEN), answer('La copie n’en aura pas', 'Annuler')]);
  expect(picks).toEqual([]);
});
