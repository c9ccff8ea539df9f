/*
 * Runs `documentToSign` and `digitalSign` together on files in memory, with no dialog, and checks
 * what ends up on disk and in the window. `signPdf` appends a real signature update without a key,
 * so `startsWith` can tell whether earlier bytes were kept. Questions are met by `answer`, which
 * runs beside the call that asks them, and file pickers take their paths from `picks`. Several
 * tests change the document or abort from within `signPdf`, to hit the moment when a signature is
 * being made.
 */
import { expect, test, vi } from 'vitest';
import { answer } from '../../../../../test/answer';
import { handmade } from '../../../../../test/fixtures/handmade';
import { pdfReaders } from '../../../../../test/pdfReaders';
import { playDocuments } from '../../../../../test/playDocuments';
import type { Rect } from '../../../../core/geometry/geometry';
import { addZones } from '../../../../core/redaction/zones';
import { appendRevision } from '../../../../core/revisions/appendRevision';
import { listRevisions } from '../../../../core/revisions/listRevisions';
import { prepareSignature } from '../../../../core/signing/prepareSignature';
import type { CertificateInfo, SignatureRequest, SignatureResult } from '../../../../core/signing/request';
import { joinBytes } from '../../../../shared/joinBytes';
import { signingUi } from '../../../state/signing/signing';
import { save } from '../../files/saving/save';
import { digitalSign } from './digitalSign';
import { documentToSign } from './documentToSign';

/** All of a signature but what only a key can make. */
async function signPdf(request: SignatureRequest, _stored?: unknown): Promise<SignatureResult> {
  const signer = { name: 'Anne', email: '', date: new Date(), reserved: 100 };
  const { file, update } = await prepareSignature(request, signer);
  // The update goes behind the file unchanged, which is what lets a later signature leave an
  // earlier one intact.
  return { bytes: joinBytes([file, update]), certificate: { name: 'Anne' } as CertificateInfo, timestamp: null };
}

async function play(bytes = handmade('A B')) {
  const played = playDocuments([], { signPdf });
  await played.open('/a.pdf', bytes);
  const { app, files } = played;
  // One controller for each `play`: once aborted, every later `sign` of that test is refused too.
  const left = new AbortController();
  return {
    ...played,
    left,
    // The document is prepared anew at each call, so a second `sign` works on what the window
    // holds after the first.
    sign: async (file: 'same' | 'new' = 'same') =>
      digitalSign(app, { document: await documentToSign(app), choices: {}, file, signal: left.signal }),
    pagesOf: (path: string) => pdfReaders(files.get(path) as Uint8Array).pages(),
  };
}

/** The signature was added after what was there. */
const startsWith = (file: Uint8Array | undefined, start: Uint8Array | undefined) =>
  !!start && !!file && file.length > start.length && Buffer.from(file).subarray(0, start.length).equals(start);

test('the window goes on with the signed file, which the next one signs as it is', async () => {
  const { core, app, files, picks, state, said, sign } = await play();
  // Only its date is another, which nobody has to know.
  vi.spyOn(core, 'hasChanged').mockResolvedValue(true);
  const opened = files.get('/a.pdf');
  // Page ids must survive the reopening, for the window goes on with the same pages and not with a
  // fresh document.
  const ids = state().pages.map(({ id }) => id);
  picks.push('/a (signé).pdf');
  expect(await sign('new')).toBe(true);
  expect(said()).toBe('Signé numériquement par Anne : /a (signé).pdf');
  const { pages, file, dirty, canUndo, pristine } = state();
  expect([pages.map(({ id }) => id), file?.name, dirty, canUndo, pristine]).toEqual([
    ids,
    'a (signé).pdf',
    false,
    false,
    true,
  ]);
  // The original is the same array as before, and the new file begins with all its bytes.
  expect([files.get('/a.pdf') === opened, startsWith(files.get('/a (signé).pdf'), opened)]).toEqual([true, true]);

  const first = files.get('/a (signé).pdf');
  // 'same' now means the signed copy, since the window has taken it as its own file.
  await sign();
  expect(startsWith(files.get('/a (signé).pdf'), first)).toBe(true);
  const second = files.get('/a (signé).pdf');
  // Saving with nothing changed must not rewrite the file, as rebuilt bytes would void both
  // signatures.
  await save(app, 'save');
  expect(files.get('/a (signé).pdf')).toEqual(second);
});

test('who has saved his changes as a revision of a signed file signs after the others', async () => {
  const { app, files, reverse, state, sign, pagesOf } = await play();
  await sign();
  reverse();
  // As a revision the change is appended, so the first signature's bytes stay; a whole save would
  // build the file anew.
  await Promise.all([save(app, 'save', { revision: 'Relu' }), answer('reste dans le fichier', 'Enregistrer')]);
  const revised = files.get('/a.pdf');
  expect(await sign()).toBe(true);
  // Compared with the revised file, not the first one: the second signature has to follow the
  // revision as well.
  expect(startsWith(files.get('/a.pdf'), revised)).toBe(true);
  expect([pagesOf('/a.pdf'), state().pristine]).toEqual([['B', 'A'], true]);
});

test('signatures on pages of another file end with every save, and a revision says so too', async () => {
  const { app, files, open, state, sign } = await play();
  await sign();
  const signed = files.get('/a.pdf') as Uint8Array;
  await open('/b.pdf', handmade('C'));
  // These pages come from the signed bytes but join the document of '/b.pdf', where their
  // signature can't remain valid.
  const { pages } = await app.doc.load([{ name: 'a.pdf', bytes: signed }]);
  app.doc.update(own => [...own, ...pages]);
  // Both kinds of save have to ask. Each question is cancelled, so the document is still unsaved
  // for the accepted save below.
  for (const choices of [{ revision: 'Relu' }, {}])
    await Promise.all([save(app, 'save', choices), answer('signé). Continuer', 'Annuler')]);
  await Promise.all([save(app, 'save', { revision: 'Relu' }), answer('elle sera retirée', 'Enregistrer')]);
  expect(state().dirty).toBe(false);
});

test('a first signature leaves the past of the document out', async () => {
  const opened = handmade('A OLD');
  const appended = await appendRevision(opened, handmade('A NEW'), 'Relu');
  // The file opens with two versions, OLD behind NEW. It has no signature, so `documentToSign`
  // asks for the present version alone instead of keeping the bytes.
  const { files, sign, pagesOf } = await play(joinBytes([opened, 'update' in appended ? appended.update : opened]));
  await sign();
  const signed = files.get('/a.pdf') as Uint8Array;
  const versions = await listRevisions(signed);
  expect([pagesOf('/a.pdf').map(text => text.trim()), versions.map(({ isKept }) => isKept)]).toEqual([
    ['A', 'NEW'],
    [false, false],
  ]);
  // Cut at the end of the earliest version, which must already show NEW. Had the past been kept,
  // this part would show OLD.
  expect(pdfReaders(signed.slice(0, versions[0]?.length)).pages().join()).toContain('NEW');
});

test('who signs after others is warned of what his signature would hide', async () => {
  const { app, sign } = await play();
  // `hidesSigned` exists only when the document has signatures, hence the undefined before the
  // first `sign`. Afterwards the first rectangle covers something signed, and the second does not.
  const hides = async (rect: Rect) => (await documentToSign(app)).hidesSigned?.({ page: 0, rect });
  expect(await hides([10, 140, 60, 170])).toBeUndefined();
  await sign();
  expect(await Promise.all([hides([10, 140, 60, 170]), hides([100, 20, 200, 60])])).toEqual([true, false]);
});

test('what was changed is signed too, and what is to be redacted only after a yes, and beside the original', async () => {
  const { app, files, picks, reverse, state, sign, pagesOf } = await play();
  const opened = files.get('/a.pdf');
  reverse();
  // After the reversal `pages[0]` is B, and the rectangle spans the whole of it. That is why only
  // A can be read from '/b.pdf' in the end.
  app.doc.update(pages => addZones(pages, pages[0]?.id ?? '', [{ rect: [0, 0, 600, 800], text: '' }]));
  // Not awaited yet, since it can't finish until the question below is answered.
  const first = sign();
  await answer('va être supprimé définitivement', 'Annuler');
  expect([await first, files.get('/a.pdf') === opened, state().dirty]).toEqual([false, true, true]);
  picks.push('/b.pdf');
  // Accepting leads to another place: '/b.pdf' gets the redacted, signed document, and '/a.pdf'
  // keeps its original bytes.
  await Promise.all([sign(), answer('garde aussi l’original entier', 'Enregistrer sous…')]);
  expect([files.get('/a.pdf') === opened, pagesOf('/b.pdf'), state().dirty]).toEqual([true, ['A'], false]);
});

test('who leaves while it is being signed gets no signature', async () => {
  const { app, core, files, state, left, sign } = await play();
  const opened = files.get('/a.pdf');
  vi.spyOn(core as { signPdf: typeof signPdf }, 'signPdf').mockImplementation(request => {
    // Who closes the tab now is asked first.
    expect(app.get(signingUi).signing).toBe(true);
    // `unlessLeft` listens for the abort before it starts the work, so its rejection comes before
    // the signature returned below. `writeSigned` is then never reached.
    left.abort(new Error('left'));
    return signPdf(request);
  });
  await expect(sign()).rejects.toThrow('left');
  expect([files.get('/a.pdf') === opened, state().pristine]).toEqual([true, true]);
});

test('changes that come while it is being signed stay, and replace the signed file only after a question', async () => {
  const { core, app, files, reverse, state, said, sign } = await play();
  // Its picture may show what is redacted now.
  localStorage.setItem('quorvin-pdf.recent-thumbnails', '{"/a.pdf|2026":"data:"}');
  vi.spyOn(core as { signPdf: typeof signPdf }, 'signPdf').mockImplementation(request => {
    // Changes the document after its bytes were handed over, so the signed file no longer matches
    // the window and `goOn` can't reopen it.
    reverse();
    return signPdf(request);
  });
  await sign();
  const signed = files.get('/a.pdf');
  expect([said(), state().dirty]).toEqual([expect.stringContaining('modifié ici entre-temps'), true]);
  // The stored picture of that path is dropped, leaving an empty record.
  expect(localStorage.getItem('quorvin-pdf.recent-thumbnails')).toBe('{}');
  // `goOn` stops before `noteSaved` here, so the next save meets a file that it does not know and
  // has to ask.
  await Promise.all([save(app, 'save'), answer('« a.pdf » a changé', 'Annuler')]);
  expect([files.get('/a.pdf') === signed, state().dirty]).toEqual([true, true]);
});

test('a file that is in the way, or locked, costs no signature', async () => {
  const { core, files, picks, idle, state, sign } = await play();
  const theirs = handmade('Z');
  // Replaced behind the window's back, which makes the opened file outdated.
  files.set('/a.pdf', theirs);
  const signs = vi.spyOn(core as { signPdf: typeof signPdf }, 'signPdf');
  // Somebody else may have signed it: nobody types his code for what was there before.
  expect(await Promise.all([sign('new'), answer('l’a peut-être signé', 'Annuler')])).toEqual([false, undefined]);
  expect(signs).not.toHaveBeenCalled();
  const goOn = () => answer('l’a peut-être signé', 'Signer quand même');
  // Two questions in a row: he signs despite the change, then refuses to replace the file. `sign`
  // answers false again.
  const left = goOn().then(() => answer('« a.pdf » a changé entre-temps', 'Annuler'));
  expect(await Promise.all([sign(), left])).toEqual([false, undefined]);
  picks.push('/b.pdf');
  // The same path, but with another place picked: their file stays untouched and the window moves
  // on to '/b.pdf'.
  await Promise.all([sign(), goOn().then(() => answer('« a.pdf » a changé entre-temps', 'Enregistrer sous…'))]);
  expect([files.get('/a.pdf') === theirs, state().file?.name]).toEqual([true, 'b.pdf']);

  const before = files.get('/b.pdf');
  // Clears the count from the signature just made but keeps the spy, so that the last check counts
  // only what follows.
  signs.mockClear();
  // Only the first write fails. `digitalSign` still returns, leaving the retry to the failure
  // message.
  vi.spyOn(core, 'saveCommit').mockResolvedValueOnce({ ok: false, cause: 'locked', code: '', path: '/b.pdf' } as never);
  await sign();
  expect([files.get('/b.pdf') === before, state().pristine]).toEqual([true, true]);
  await answer('Enregistrement impossible', 'Réessayer');
  await idle();
  await vi.waitFor(() => expect(startsWith(files.get('/b.pdf'), before)).toBe(true));
  // The retry writes the bytes already signed: one signature for two attempts at saving.
  expect(signs).toHaveBeenCalledOnce();
});
