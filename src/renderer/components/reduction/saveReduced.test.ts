import { expect, test } from 'vitest';
import { answer } from '../../../../test/answer';
import { handmade } from '../../../../test/fixtures/handmade';
import { pdfReaders } from '../../../../test/pdfReaders';
import { playDocuments } from '../../../../test/playDocuments';
import { parseOptimizeChoice } from '../../../core/reduction/optimizeChoice';
import { saveReduced } from './saveReduced';

const LOSSLESS = { level: 'lossless' };
/** Its tables make a small file larger. */
const FOR_WEB = { ...LOSSLESS, web: true };

/** With something that takes room. */
const FILE = handmade('A', {
  A: '/Annots[@note]',
  note: '<</Type/Annot/Subtype/Text/Rect[30 40 50 60]/Contents(vu)>>',
  catalog: '/PieceInfo @large',
  large: `<</Length 30720>>stream\n${'0123456789abcdef'.repeat(1920)}\nendstream`,
});

async function play(bytes: Uint8Array) {
  const played = playDocuments();
  await played.open('/a.pdf', bytes);
  played.picks.push('/copie.pdf');
  return { ...played, reduce: (choice: object) => saveReduced(played.app, parseOptimizeChoice(choice)) };
}

test('a lighter copy tells what it lacks and how large it is, and leaves the document as it was', async () => {
  const { reduce, said, state, files } = await play(FILE);
  await reduce({ ...LOSSLESS, clean: { comments: true }, fonts: { embed: 'list', always: 'Inconnue' } });
  expect(said()).toMatch(
    /^aucune police incorporée, retirés : 1 commentaire\(s\) ; 31 Ko → \d Ko \(9\d % de gain\) — \/copie.pdf$/,
  );
  expect(pdfReaders(files.get('/copie.pdf') as Uint8Array).carries().comments).toEqual([]);
  expect([files.get('/a.pdf') === FILE, state().dirty, state().file?.location]).toEqual([true, false, '/a.pdf']);
});

test('a copy that is not smaller than the file is only written after a question', async () => {
  const { reduce, open, said, files, picks } = await play(FILE);
  await reduce(LOSSLESS);
  await open('/copie.pdf', files.get('/copie.pdf') as Uint8Array);
  picks.push('/encore.pdf');
  await Promise.all([reduce(FOR_WEB), answer('La copie ne serait pas plus petite', 'Annuler')]);
  expect([files.has('/encore.pdf'), said()]).toEqual([false, '']);

  picks.push('/encore.pdf');
  await Promise.all([reduce(FOR_WEB), answer('La copie ne serait pas plus petite', 'Enregistrer')]);
  expect([files.has('/encore.pdf'), said()]).toEqual([
    true,
    expect.stringMatching(/^optimisé pour le Web ; .* % plus gros/),
  ]);
});
