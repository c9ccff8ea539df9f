import { expect, onTestFinished, test, vi } from 'vitest';
import { answer } from '../../../../test/answer';
import { handmade, widget } from '../../../../test/fixtures/handmade';
import { pdfReaders, protectedByQpdf } from '../../../../test/pdfReaders';
import { playDocuments } from '../../../../test/playDocuments';
import type { Desktop } from '../../../bridge/contract';
import type { RecoveryMeta } from '../../../bridge/recovery';
import { textMark } from '../../../core/comments/textMarks';
import type { PageRef } from '../../../core/document/pageRef';
import type { FormWidget } from '../../../core/forms/formWidget';
import { annotations } from '../../../core/pdf/annotations';
import { ALL_PERMISSIONS } from '../../../core/pdf/encryption/permissions';
import { textAt } from '../../../core/pdf/objects';
import { openPdf } from '../../../core/pdf/openPdf';
import { DEFAULT_REDACTION_STYLE } from '../../../core/redaction/coverStyle';
import { addComment, selectComment } from '../../state/comments/comments';
import { documentState } from '../../state/document/document';
import { loadDocOptions, saveDocOptions } from '../../state/files/docOptions';
import { passwordState } from '../../state/files/passwordPrompt';
import { parseAutoSave, saveAutoSave } from '../../state/files/recovery';
import { finishAnswer, formFilling, typeAnswer } from '../../state/forms/formFilling';
import { formWidgets } from '../../state/forms/formWidgets';
import { scanPrompt } from '../../state/ocr/scanPrompt';
import { until } from '../../window/slices';
import { commentSelectionFeature } from '../comments/selecting/feature';
import { writeAhead, writeNow } from '../files/saving/autoSave';
import { save } from '../files/saving/save';
import { formFillingFeature } from '../forms/filling/feature';
import { ocrFeature } from '../ocr/feature';
import { applySecurity, removeProtection } from '../protection/planActions';
import { applyRedactions } from '../redaction/applyRedactions';
import { redactionFeature } from '../redaction/feature';
import { recoveryFeature } from './feature';

type Copies = Map<string, { meta: RecoveryMeta; bytes: Uint8Array }>;

function play(copies: Copies = new Map(), members: Partial<Desktop> = {}) {
  const offered = [...copies].map(([key, { meta }]) => ({ ...meta, key, size: 1 }));
  const features = [recoveryFeature, commentSelectionFeature, formFillingFeature, ocrFeature, redactionFeature];
  const played = playDocuments(features, {
    isPrimaryTab: async () => true,
    recoveryList: async () => offered,
    recoveryWrite: async (key, meta, bytes) => void copies.set(key, { meta, bytes }),
    recoveryClear: async key => void copies.delete(key),
    recoveryRead: async key => copies.get(key)?.bytes as Uint8Array,
    recoveryAdopt: async () => true,
    ...members,
  });
  return { ...played, copies, only: () => [...copies.values()][0] as { meta: RecoveryMeta; bytes: Uint8Array } };
}

test('a copy is written once for each change, and goes when the document is saved', async () => {
  const { app, open, reverse, copies, only } = play();
  await open('/a.pdf', handmade('A B'));
  expect(await writeNow(app)).toBe(false);
  reverse();
  expect([await writeNow(app), await writeNow(app)]).toEqual([true, false]);
  expect([pdfReaders(only().bytes).pages(), only().meta]).toMatchObject([
    ['B', 'A'],
    { location: '/a.pdf', pageCount: 2 },
  ]);
  await save(app, 'save');
  expect(copies.size).toBe(0);
});

test('no copy names the old file once the document is another one, with something still to save', async () => {
  const { app, core, open, reverse, picks, copies, only } = play();
  await open('/formulaire.pdf', handmade('A B'));
  reverse();
  await writeNow(app);
  const { saveChunk } = core;
  vi.spyOn(core, 'saveChunk').mockImplementation((...piece) => {
    reverse();
    return saveChunk(...piece);
  });
  picks.push('/reponse.pdf');
  await save(app, 'saveAs');
  expect([app.get(documentState).dirty, copies.size]).toEqual([true, 0]);
  expect([await writeNow(app), only().meta.location]).toEqual([true, '/reponse.pdf']);
});

test('a recovered document knows which state of its file it comes from', async () => {
  const first = play();
  await first.open('/a.pdf', handmade('A B'));
  first.reverse();
  await writeNow(first.app);

  const activateTab = vi.fn();
  const tab = { title: '', dirty: false, hasDoc: false };
  const tabsList = async () => ({
    tabs: [
      { ...tab, id: 7, active: true },
      { ...tab, id: 8, active: false },
    ],
    windows: [],
  });
  const { app, state, files, idle } = play(new Map(first.copies), { tabsList, activateTab });
  // The question is seen, whatever else has been opened.
  await vi.waitFor(() => expect(activateTab).toHaveBeenCalledWith(7));
  files.set('/a.pdf', handmade('Z'));
  await answer('2 page(s)', 'Ouvrir');
  await vi.waitFor(() => expect(state().file?.name).toBe('a.pdf'));
  await idle();
  await Promise.all([save(app, 'save'), answer('« a.pdf » a changé entre-temps', 'Annuler')]);
  expect(pdfReaders(files.get('/a.pdf') as Uint8Array).pages()).toEqual(['Z']);
});

test('where the author allows comments alone, these are saved, recovered and deleted, and nothing else is', async () => {
  const remark = '<</Subtype/Square/Rect[0 0 9 9]/Contents(relire)>>';
  const bytes = handmade('A B', { A: '/Annots[@remark]', remark });
  const { app, open, state, reverse, said, files, copies, only } = play();
  const rights = ['256', '--modify-other=n', '--assemble=n', '--form=n'];
  await open('/a.pdf', new Uint8Array(protectedByQpdf(bytes, '', rights)));
  await answer('seul ce qui est permis', 'Garder les restrictions');
  await until(app, documentState, ({ commentsRead }) => commentsRead);
  const texts = async (pdf = files.get('/a.pdf') as Uint8Array) =>
    (await openPdf(pdf)).getPages().flatMap(page => annotations(page).map(({ dict }) => textAt(dict, 'Contents')));

  const pageId = state().pages[0]?.id ?? '';
  addComment(app, pageId, textMark('', 'highlight', { lines: [[0, 0, 9, 9]] }, 'signer'));
  expect([await writeNow(app), await texts(only().bytes)]).toEqual([true, ['relire', 'signer']]);
  expect([await save(app, 'save'), await texts(), copies.size]).toEqual([true, ['relire', 'signer'], 0]);
  expect(pdfReaders(files.get('/a.pdf') as Uint8Array).qpdf('--show-encryption')).toContain(
    'modify other: not allowed',
  );

  selectComment(app, { pageId, annotationId: state().pages[0]?.annotations[0]?.id ?? '' });
  app.command('delete');
  expect([await save(app, 'save'), await texts()]).toEqual([true, ['signer']]);
  reverse();
  expect([await writeNow(app), await save(app, 'save')]).toEqual([false, false]);
  expect(said()).toContain('l’auteur de ce document interdit les modifications');
});

test('answers are kept from the first letter on, where the author allows nothing but them; a password never is', async () => {
  const { app, open, state, files, copies, only } = play();
  const form = handmade('A', {
    catalog: '/AcroForm<</Fields[@nom @secret]>>',
    A: '/Annots[@nom @secret]',
    nom: widget('/FT/Tx/T(nom)'),
    secret: widget('/FT/Tx/T(secret)/Ff 8192'),
  });
  const rights = ['256', '--modify-other=n', '--assemble=n', '--annotate=n'];
  await open('/a.pdf', new Uint8Array(protectedByQpdf(form, '', rights)));
  await until(app, formFilling, ({ take }) => !!take);
  const [page] = state().pages as [PageRef];
  const widgets = await vi.waitUntil(() => app.get(formWidgets)(page));
  const write = (at: number, text: string) =>
    typeAnswer(app, { pageId: page.id, at, widget: widgets[at] as FormWidget }, text);

  write(0, 'Dupo');
  expect([await writeNow(app), pdfReaders(only().bytes).everything()]).toEqual([true, expect.stringContaining('Dupo')]);
  finishAnswer(app);
  expect(copies.size).toBe(1);

  write(1, 'sesame');
  finishAnswer(app);
  expect([await writeNow(app), pdfReaders(only().bytes).everything()]).toEqual([
    true,
    expect.not.stringContaining('sesame'),
  ]);
  expect([await save(app, 'save'), copies.size]).toEqual([true, 0]);
  const saved = pdfReaders(files.get('/a.pdf') as Uint8Array);
  expect(saved.everything()).toMatch(/^(?!.*sesame).*Dupo/s);
  expect(saved.qpdf('--show-encryption')).toMatch(/modify forms: allowed\nmodify annotations: not allowed/);
});

test.each(['build', 'write'])('a document that is undone during the %s of its copy leaves none', async moment => {
  const { app, core, open, reverse, copies } = play();
  await open('/a.pdf', handmade('A B'));
  reverse();
  const { recoveryWrite } = core as Required<typeof core>;
  if (moment === 'write') {
    vi.spyOn(core as Required<typeof core>, 'recoveryWrite').mockImplementation((...copy) => {
      app.doc.undo();
      return recoveryWrite(...copy);
    });
  }
  const writing = writeNow(app);
  if (moment === 'build') app.doc.undo();
  await writing;
  expect(copies.size).toBe(0);
});

test('the timer follows the setting', async () => {
  const { app, open, reverse } = play();
  await open('/a.pdf', handmade('A B'));
  const build = vi.spyOn(app.doc, 'build').mockRejectedValue(new Error('no'));
  reverse();
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  saveAutoSave({ enabled: true, minutes: 5 });
  await vi.advanceTimersByTimeAsync(11 * 60_000);
  saveAutoSave({ enabled: false, minutes: 5 });
  await vi.advanceTimersByTimeAsync(11 * 60_000);
  expect(build).toHaveBeenCalledTimes(2);
  saveAutoSave(parseAutoSave());

  // What is done during a long action is not lost with it.
  void app.run('export', () => new Promise(() => {}));
  await vi.advanceTimersByTimeAsync(3 * 60_000);
  expect(build).toHaveBeenCalledTimes(2);
  await vi.advanceTimersByTimeAsync(2 * 60_000);
  expect(build).toHaveBeenCalledTimes(3);
});

test('the copy of a protected document is protected, and comes back with its zones unapplied, as the same copy', async () => {
  const first = play();
  await first.open('/a.pdf', protectedByQpdf(handmade('A B'), 'user', ['256']));
  await answer('est protégé', 'Ouvrir', 'user');
  await first.idle();
  Object.assign(first.state().sources[0] ?? {}, { signatureCount: 1 });
  const zones = {
    redactions: [[0, 0, 300, 200]],
    redactionTexts: ['Secret'],
    redactionNotes: [{ author: 'Anne', created: '2024-05-06T07:08:09.000Z', subject: 'RH' }],
    redactionLooks: [{ fill: [1, 0, 0], font: { family: 'times', bold: true } }],
  } as const;
  const redactionStyle = { ...DEFAULT_REDACTION_STYLE, text: 'L311-5' };
  first.app.doc.update(pages => pages.map((page, at) => (at ? { ...page, ...zones } : page)));
  first.app.doc.updateExtras(extras => ({ ...extras, redactionStyle }));
  await writeNow(first.app);
  expect(pdfReaders(first.only().bytes, 'user').pages()).toEqual(['A', 'B']);
  // As copies had them once.
  const { meta } = first.only();
  meta.redactions = { ...JSON.parse(JSON.stringify(meta.redactions)), 0: [[0, 0, 9, 9]] };

  const { app, state, said, idle, copies, reverse } = play(new Map(first.copies));
  await answer('2 page(s), protégé par mot de passe', 'Ouvrir');
  await answer('est protégé par un', 'Ouvrir', 'user');
  await idle();
  expect([said(), state().dirty, state().file?.location]).toEqual([
    expect.stringContaining('récupéré'),
    true,
    '/a.pdf',
  ]);
  expect(state()).toMatchObject({
    pages: [{ redactions: [[0, 0, 9, 9]] }, zones],
    extras: { redactionStyle },
    sources: [{ signatureCount: 1 }],
  });
  reverse();
  await writeNow(app);
  expect([...copies.keys()]).toEqual([...first.copies.keys()]);
});

test('what was redacted before a power cut leaves its file only once the user knows it, and whole', async () => {
  const first = play();
  await first.open('/a.pdf', handmade('Dupont B'));
  first.app.doc.update(([page, ...others]) => [{ ...(page as PageRef), redactions: [[0, 0, 300, 200]] }, ...others]);
  await applyRedactions(first.app, undefined, false);
  await writeNow(first.app);

  const { app, files, idle } = play(new Map(first.copies));
  files.set('/a.pdf', first.files.get('/a.pdf') as Uint8Array);
  saveDocOptions({ ...loadDocOptions(), keepRevisions: true });
  onTestFinished(() => {
    saveDocOptions({ ...loadDocOptions(), keepRevisions: false });
  });
  await answer('2 page(s)', 'Ouvrir');
  await idle();
  await Promise.all([save(app, 'save'), answer('garde aussi l’original entier', 'Remplacer')]);
  expect(Buffer.from(files.get('/a.pdf') as Uint8Array).includes('Dupont')).toBe(false);
});

test('a password that is set or taken away changes who opens the copy, and ends none', async () => {
  const { app, open, reverse, copies, only } = play();
  await open('/a.pdf', handmade('A B'));
  reverse();
  await writeNow(app);
  applySecurity(app, { userPassword: 'sesame', ownerPassword: '', permissions: ALL_PERMISSIONS });
  expect([await writeNow(app), pdfReaders(only().bytes, 'sesame').pages()]).toEqual([true, ['B', 'A']]);
  removeProtection(app);
  expect([await writeNow(app), pdfReaders(only().bytes).pages(), copies.size]).toEqual([true, ['B', 'A'], 1]);
});

test('who can’t count on his recovery copy is told', async () => {
  const { app, open, reverse, said } = play(new Map(), {
    recoveryWrite: () => Promise.reject(new Error('ENOSPC')),
  });
  await open('/a.pdf', handmade('A B'));
  reverse();
  await writeAhead(app);
  expect(said()).toContain('n’a pas pu être écrite');
});

test('a copy that can’t be read is told, and the others open', async () => {
  const copy = (name: string) => ({ meta: { name, savedAt: '', pageCount: 1 }, bytes: handmade('A') });
  const { state, notOpened } = play(
    new Map([
      ['1', copy('a.pdf')],
      ['2', copy('b.pdf')],
    ]),
    {
      async recoveryRead(key) {
        if (key === '1') throw new Error('EIO');
        return handmade('B');
      },
    },
  );
  await answer('a.pdf', 'Tout ouvrir');
  await vi.waitFor(() => expect(state().file?.name).toBe('b.pdf'));
  expect(notOpened).toEqual(['« a.pdf » ne peut pas être ouvert : EIO.']);
});

test('a report is asked for only once the documents are there', async () => {
  const there: unknown[] = [];
  const bytes = protectedByQpdf(handmade('A'), 'user', ['256']);
  const { state } = play(new Map(), {
    copiesOffered: () => void there.push(state().file?.name),
    initialDocuments: async () => [[{ name: 'a.pdf', bytes }]],
  });
  await answer('est protégé', 'Ouvrir', 'user');
  await vi.waitFor(() => expect(there).toEqual(['a.pdf']));
});

test.each([
  [true, ['own.pdf', 'former.pdf']],
  [false, ['own.pdf']],
])('what another tab will offer is not offered here (first tab: %s), but the menu has it', async (isFirst, offered) => {
  const names = () =>
    Array.from(document.querySelectorAll('[role=dialog] .recovery-copy'), copy => copy.getAttribute('aria-label'));
  const copy = { savedAt: '', pageCount: 1, size: 1 };
  const copies = [
    { ...copy, key: '1', name: 'own.pdf', isOwn: true },
    { ...copy, key: '2', name: 'other.pdf', isOwn: false },
    { ...copy, key: '3', name: 'former.pdf' },
  ];
  const { app } = play(new Map(), { isPrimaryTab: async () => isFirst, recoveryList: async () => copies });
  await vi.waitFor(() => expect(names()).toEqual(offered));
  await answer('1 page(s)', 'Plus tard');
  app.command('recover');
  await vi.waitFor(() => expect(names()).toEqual(['own.pdf', 'other.pdf', 'former.pdf']));
});

test.each([
  ['copies', 'Récupération automatique', 'Document protégé'],
  ['document', 'Document protégé', 'Récupération automatique'],
])('a start asks one thing after the other, first about the %s that came first', async (first, ...questions) => {
  const shown = () => Array.from(document.querySelectorAll('[role=dialog] h2'), ({ textContent }) => textContent);
  const meta = { name: 'b.pdf', savedAt: '', pageCount: 1 };
  let findCopies = (_isPrimary: boolean) => {};
  const found = new Promise<boolean>(resolve => {
    findCopies = resolve;
  });
  const { app, ready } = play(new Map([['copy', { meta, bytes: handmade('B') }]]), {
    initialDocuments: async () => [[{ name: 'a.pdf', bytes: protectedByQpdf(handmade('A'), 'user', ['256']) }]],
    isPrimaryTab: async () => first === 'copies' || found,
  });
  await until(app, passwordState, ({ prompt }) => !!prompt);
  // Its dialog would have come by then.
  await import('../protection/PasswordHost');
  await ready();
  for (const question of questions) {
    await vi.waitFor(() => expect(shown()).toEqual([question]));
    findCopies(true);
    await ready();
    if (question === 'Document protégé') {
      await answer('est protégé', 'Ouvrir', 'user');
      app.set(scanPrompt, { open: true });
    } else await answer('1 page(s)', 'Plus tard');
  }
  await answer('Ce document semble numérisé', 'Laisser tel quel');
  expect(shown()).toEqual([]);
});
