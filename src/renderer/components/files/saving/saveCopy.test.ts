/*
 * Puts five ways of making a copy of an open document through the same expectations, then checks
 * the warning that comes before a protected document leaves unprotected. `play` opens a document
 * as `/a.pdf` and returns the window with helpers that start a save, make a write fail and read
 * back what landed on the disk. The tests queue paths in `picks` for the place to be chosen, start
 * a save without awaiting it, answer the questions by a piece of their text, and only then await
 * the save. What they compare is the list of files, the first letters of a copy and the page count
 * of the document that stays open.
 */
import { beforeEach, describe, expect, test, vi } from 'vitest';
import { answer } from '../../../../../test/answer';
import { handmade } from '../../../../../test/fixtures/handmade';
import { pdfReaders } from '../../../../../test/pdfReaders';
import { playDocuments } from '../../../../../test/playDocuments';
import { DEFAULT_FLATTEN } from '../../../../core/flattening/flattenChoice';
import { DEFAULT_MRC } from '../../../../core/mrc/mrcPage';
import { defaultTocOptions } from '../../../../core/pages/toc/tocOptions';
import { ALL_PERMISSIONS } from '../../../../core/pdf/encryption/permissions';
import { openPdf } from '../../../../core/pdf/openPdf';
import { encryptDocument } from '../../../../core/protection/encryptDocument';
import { documentState } from '../../../state/document/document';
import type { AppWindow } from '../../../window/appWindow';
import { exportCommentsAs } from '../../comments/exchange/exportComments';
import { exportSummary } from '../../comments/summary/exportSummary';
import type { SummaryChoices } from '../../comments/summary/summaryChoices';
import { exportForm } from '../../forms/data/formDataActions';
import { exportMrc } from '../../mrc/exportMrc';
import { extractPages } from '../../pages/extracting/extractPages';
import { exportToc } from '../../pages/toc/placeToc';
import { savePrintLayout } from '../../printing/savePrintLayout';
import { saveFlattened } from '../../saving/flattening/saveFlattened';
import { savePdfA } from '../../standards/pdfa/savePdfA';
import { saveCopy } from './saveCopy';

// The bytes come back as they went in, so the letters on the pages can still be read from the
// compact copy.
vi.mock('../../../pdf/mrc/convertToMrc', () => ({
  convertToMrc: async (bytes: Uint8Array) => ({ bytes, before: 2, after: 1, kept: 0, compact: 0, blackWhite: 0 }),
}));

/**
 * Pages count from 1 here: 1 and 2 of `A B C` give `AB`. As `remove` is set, a successful
 * extraction also changes the open document, which is why tests look at its page count.
 */
const extract = { pages: [1, 2], remove: true, open: false, separate: false };
/** All that save a copy. */
const COPIES = {
  flattened: app => saveFlattened(app, DEFAULT_FLATTEN),
  compact: app => exportMrc(app, DEFAULT_MRC),
  extract: app => app.run('extraction', app => extractPages(app, extract)),
  sheets: app => savePrintLayout(app, { pages: [1, 2], dpi: 300, comments: true }),
  table(app) {
    const ids = new Set(app.get(documentState).pages.map(({ id }) => id));
    return app.run('export', app => exportToc(app, { ids, options: defaultTocOptions() }));
  },
} satisfies Record<string, (app: AppWindow) => Promise<unknown>>;
type CopyName = keyof typeof COPIES;

const OWN = handmade('A B C');
const THEIRS = handmade('Z');

async function play(name: CopyName, bytes = OWN) {
  const played = playDocuments();
  const { app, core, files, open } = played;
  await open('/a.pdf', bytes);
  return {
    ...played,
    save: () => COPIES[name](app),
    /** The next write ends so. */
    fail: (cause: string) =>
      vi.spyOn(core, 'saveCommit').mockResolvedValueOnce({ ok: false, cause, code: '', path: '/x.pdf' } as never),
    // Cut to two letters so that one expectation fits all copies: a whole copy holds more than the
    // pages 1 and 2 of an extract, but both begin with `AB`.
    lettersOf: (path: string) =>
      pdfReaders(files.get(path) as Uint8Array)
        .pages()
        .join('')
        .slice(0, 2),
    // Paths come in the order in which they were first written, so comparing the whole string also
    // proves that no other file was left behind.
    onDisk: () => [...files.keys()].join(' '),
  };
}

describe.each(Object.keys(COPIES) as CopyName[])('%s', name => {
  let played: Awaited<ReturnType<typeof play>>;
  beforeEach(async () => {
    // Saves write files and may remove pages, so no test can go on with the window of another.
    played = await play(name);
  });

  test('never takes the place of the document’s own file', async () => {
    const { save, picks, files, onDisk, state } = played;
    // The second path differs from the document's own only in case, and must count as the same
    // place.
    for (const path of ['/a.pdf', '/A.PDF']) {
      picks.push(path);
      // Both must run at once: the save waits for the answer, so awaiting it first would never
      // end.
      await Promise.all([save(), answer('celui du document ouvert', 'Fermer')]);
      // Compared by identity: the very array that was opened must still be there, not just an
      // equal one.
      expect([onDisk(), files.get('/a.pdf') === OWN, state().pages.length]).toEqual(['/a.pdf', true, 3]);
    }
  });

  test('is written once its place is free, or at another that is not the document’s, and made only once', async () => {
    const { app, save, fail, picks, lettersOf, onDisk } = played;
    const saveTo = vi.spyOn(app.platform, 'saveTo');
    picks.push('/x.pdf');
    // Only one write fails. The retry reaches the real `saveCommit` again.
    fail('locked');
    const saving = save();
    await answer('ouvert dans un autre programme', 'Réessayer');
    await saving;
    expect(lettersOf('/x.pdf')).toBe('AB');

    // Brings back the pages that the extract has removed, so that the second save starts from `A B
    // C` too.
    app.doc.undo();
    picks.push('/y.pdf');
    fail('diskFull');
    const again = save();
    // The first choice is cancelled: the question comes back.
    await answer('est plein', 'Enregistrer sous…');
    // The first path is refused as the document's own, which brings up another question; the
    // answer to that one takes the second path.
    picks.push('/A.PDF', '/z.pdf');
    await answer('est plein', 'Enregistrer sous…');
    await answer('celui du document ouvert', 'Enregistrer sous…');
    await again;
    expect([onDisk(), lettersOf('/z.pdf')]).toEqual(['/a.pdf /x.pdf /z.pdf', 'AB']);
    // Two saves, each with a failed write and a later one that succeeds, hand over just two
    // different arrays: a retry passes on what was made instead of making it again.
    expect(new Set(saveTo.mock.calls.map(([, bytes]) => bytes)).size).toBe(2);
  });

  test('replaces what others have written meanwhile only after a yes', async () => {
    const { app, save, picks, files, lettersOf, state } = played;
    // Taken before the spy is set, or the replacement below would call itself.
    const { saveTo } = app.platform;
    vi.spyOn(app.platform, 'saveTo').mockImplementation((...write) => {
      // Changes the file between the choice of the place and the write. Once it holds `THEIRS` the
      // condition fails, so the write that follows a yes is not disturbed again.
      if (files.get('/x.pdf') === OWN) files.set('/x.pdf', THEIRS);
      return saveTo(...write);
    });
    for (const [button, expected] of [
      ['Annuler', 'Z'],
      ['Remplacer', 'AB'],
    ] as const) {
      // Each round needs the untouched file again, since the one before left `THEIRS` there.
      files.set('/x.pdf', OWN);
      picks.push('/x.pdf');
      await Promise.all([save(), answer('« x.pdf » a changé entre-temps', button)]);
      expect(lettersOf('/x.pdf')).toBe(expected);
      // Not checked after a yes, because the extract then removes its pages.
      if (button === 'Annuler') expect(state().pages.length).toBe(3);
    }
  });
});

const [PASSWORD, SIGNATURES, ZONES, REMOVAL] = [
  ['Les pièces jointes', 'OK', 'pj'],
  ['La copie n’en aura pas', 'Enregistrer'],
  ['ne sera pas dans la copie', 'Enregistrer'],
  ['zones à caviarder', 'Extraire et supprimer'],
] as const;

// The questions stand in the order in which they are asked, since the loop answers them by
// position: attachments are unlocked before signatures are mentioned, and zones come last.
test.each<[CopyName, (readonly [words: string, yes: string, typed?: string])[]]>([
  ['flattened', [PASSWORD, SIGNATURES, ZONES]],
  ['compact', [PASSWORD, SIGNATURES, ZONES]],
  ['extract', [PASSWORD, REMOVAL]],
  ['sheets', []],
  ['table', [PASSWORD]],
])('%s: whoever leaves one of the questions, or the choice of a place, saves nothing', async (name, questions) => {
  const data = '<</Type/EmbeddedFile>> stream x';
  const file = '<</Type/Filespec/F(a)/EF<</F @data>>>>';
  const plain = handmade('A B C', { data, file, catalog: '/Names<</EmbeddedFiles<</Names[(a)@file]>>>>' });
  const protection = { userPassword: 'pj', ownerPassword: '', permissions: ALL_PERMISSIONS } as const;
  // Only the attachments are encrypted, so the document opens without a question and the password
  // is first needed by the copy.
  const bytes = await encryptDocument(await openPdf(plain), { ...protection, scope: 'attachments' });
  const { app, core, save, state, onDisk } = await play(name, bytes);
  Object.assign(state().sources[0] ?? {}, { signatureCount: 1 });
  app.doc.update(pages => pages.map(page => ({ ...page, redactions: [[0, 0, 9, 9]] })));
  const choose = vi.spyOn(core, 'chooseSavePath');

  // `left` is the question to be cancelled. With three questions there are four rounds: 0 cancels
  // the password, 1 types it and cancels the signatures, 2 cancels the zones, and 3 agrees to all
  // and leaves the choice of a place. Without questions, the single round goes straight to that
  // choice.
  for (let left = 0; left <= questions.length; left++) {
    const saving = save();
    for (const [at, [words, yes, typed]] of questions.slice(0, left + 1).entries()) {
      // It has been given.
      if (typed && left > 1) continue;
      await answer(words, at === left ? 'Annuler' : yes, at === left ? undefined : typed);
    }
    await saving;
    // The spy is never reset, so this counts over all rounds so far: 0 until the last one, then 1.
    // A place is thus asked for after all questions.
    expect(choose).toHaveBeenCalledTimes(Number(left === questions.length));
  }
  expect([onDisk(), state().pages.length]).toEqual(['/a.pdf', 3]);
});

test('in another format, a document that opens with a password leaves only after a yes', async () => {
  const { app, picks, files } = await play('flattened');
  const security = { userPassword: 'cle', ownerPassword: '', permissions: ALL_PERMISSIONS };
  app.doc.updateExtras(extras => ({ ...extras, security }));
  const make = async () => ({ bytes: new Uint8Array(1), removedTexts: [] });
  for (const [button, isThere] of [
    ['Annuler', false],
    ['Enregistrer', true],
  ] as const) {
    // Replaces the whole queue instead of adding to it: the cancelled round ends before a place is
    // chosen and leaves its path unused.
    picks.splice(0, picks.length, '/a.txt');
    const saving = app.run('export', app =>
      saveCopy(app, { of: 'exported', name: 'a.txt', make, says: (_made, location) => location }),
    );
    await answer('Le fichier exporté n’en aura pas', button);
    await saving;
    expect(files.has('/a.txt')).toBe(isThere);
  }
});

test.each<[string, (app: AppWindow) => Promise<unknown>]>([
  [
    'a summary of its comments',
    app => exportSummary(app, 'text', 'page', { attachmentNames: false } as SummaryChoices),
  ],
  ['its comments', app => exportCommentsAs(app, 'xfdf')],
  ['the answers of its form', app => exportForm(app, 'csv')],
  ['a copy for the archive', app => savePdfA(app)],
])('%s: asked for before anybody can read what opens with a password', async (_what, save) => {
  // The name matters little here, as the `save` that belongs to it is not used; the one from the
  // table runs instead.
  const { app, core } = await play('flattened');
  const choose = vi.spyOn(core, 'chooseSavePath');
  const security = { userPassword: 'cle', ownerPassword: '', permissions: ALL_PERMISSIONS };
  app.doc.updateExtras(extras => ({ ...extras, security }));
  await Promise.all([save(app), answer('Le fichier exporté n’en aura pas', 'Annuler')]);
  // The warning must come before the choice of a place, so cancelling it means that no place was
  // ever asked for.
  expect(choose).not.toHaveBeenCalled();
});
