import { expect, test, vi } from 'vitest';
import { answer } from '../../../../../test/answer';
import { handmade, widget } from '../../../../../test/fixtures/handmade';
import { richPdf } from '../../../../../test/fixtures/richPdf';
import { pdfReaders, protectedByQpdf } from '../../../../../test/pdfReaders';
import { playDocuments } from '../../../../../test/playDocuments';
import { overlaysOf, withOverlays } from '../../../../core/decorations/overlays';
import type { PageRef } from '../../../../core/document/pageRef';
import { xmpTitle } from '../../../../core/metadata/readXmp';
import { ALL_PERMISSIONS } from '../../../../core/pdf/encryption/permissions';
import { forWeb } from '../../../../core/pdf/linearizePdf';
import { infoOf, textAt } from '../../../../core/pdf/objects';
import { openPdf } from '../../../../core/pdf/openPdf';
import { encryptDocument } from '../../../../core/protection/encryptDocument';
import { appendRevision } from '../../../../core/revisions/appendRevision';
import { listRevisions } from '../../../../core/revisions/listRevisions';
import { SaveFailure } from '../../../../core/saving/saveFailure';
import { textBlocks } from '../../../../core/text/lines/textBlocks';
import { readPageText } from '../../../../core/text/readPageText';
import { joinBytes } from '../../../../shared/joinBytes';
import { documentState } from '../../../state/document/document';
import { authorRights } from '../../../state/document/protection';
import { loadDocOptions, saveDocOptions } from '../../../state/files/docOptions';
import { statusLine } from '../../../state/frame/status';
import { selection } from '../../../state/selection';
import { cancelActions } from '../../../window/runner';
import { keepChanges } from '../../document/keepChanges';
import { openFiles } from '../opening/openDocuments';
import { save } from './save';
import { tellOldNames } from './tellOldNames';

const locked = (path: string) => ({ ok: false, cause: 'locked', code: 'EBUSY', path }) as const;

function playDocumentsOnDisk() {
  const played = playDocuments();
  return {
    ...played,
    onDisk: (path = '/a.pdf', password = '') => pdfReaders(played.files.get(path) as Uint8Array, password),
  };
}

async function play(bytes = handmade('A B C')) {
  const played = playDocumentsOnDisk();
  await played.open('/a.pdf', bytes);
  return played;
}

test('a save writes to the file, a save-as to another that becomes the file, and a cancelled one nothing', async () => {
  const { app, reverse, state, said, picks, onDisk } = await play();
  reverse();
  expect([await save(app, 'saveAs'), state().dirty]).toEqual([false, true]);
  picks.push('/b.pdf');
  await save(app, 'saveAs');
  expect([said(), state().dirty, onDisk().pages()]).toEqual(['Enregistré : /b.pdf', false, ['A', 'B', 'C']]);
  expect(onDisk('/b.pdf').pages()).toEqual(['C', 'B', 'A']);
  app.doc.undo();
  await save(app, 'save');
  expect(onDisk('/b.pdf').pages()).toEqual(['A', 'B', 'C']);
});

test('what is left of a file without its end takes its place only when the user wants that, and is asked once', async () => {
  const whole = handmade('A B');
  const cut = whole.subarray(0, Buffer.from(whole).indexOf('startxref'));
  const { app, files, picks, onDisk } = await play(cut);
  picks.push('/b.pdf');
  await Promise.all([save(app, 'save'), answer('« a.pdf » est incomplet', 'Enregistrer sous…')]);
  expect([files.get('/a.pdf'), onDisk('/b.pdf').pages()]).toEqual([cut, ['A', 'B']]);

  const other = await play(cut);
  await Promise.all([save(other.app, 'save'), answer('« a.pdf » est incomplet', 'Remplacer')]);
  other.reverse();
  await save(other.app, 'save');
  expect(other.onDisk().pages()).toEqual(['B', 'A']);
});

test('a document that was made for the Web is still one in its first file', async () => {
  const { app, picks, onDisk } = playDocumentsOnDisk();
  const { bytes } = await forWeb(handmade('A B'), {});
  await openFiles(app, [{ name: 'a.pdf', bytes, unsaved: true }], true);
  app.doc.update(pages => pages.toReversed());
  picks.push('/a.pdf');
  await save(app, 'save');
  expect(onDisk().qpdf('--check-linearization')).toContain('no linearization errors');
  expect(onDisk().pages()).toEqual(['B', 'A']);
});

test('a large file is not read again to be saved', async () => {
  const { app, core, reverse, onDisk } = await play(handmade('A B', { large: `<<>> stream ${'x'.repeat(2 ** 20)}` }));
  const read = vi.spyOn(core, 'readFiles');
  for (const pages of ['B A', 'A B']) {
    reverse();
    expect([await save(app, 'save'), onDisk().pages().join(' ')]).toEqual([true, pages]);
  }
  expect(read).not.toHaveBeenCalled();
});

test.each([
  ['in full', false, 'Enregistré : /a.pdf'],
  ['as one more version', true, 'Révision ajoutée au fichier : /a.pdf'],
])(
  'a save %s that takes long tells how far it is and can be cancelled, unlike one that has just begun',
  async (_, keepRevisions, told) => {
    const { app, reverse, state, said, onDisk } = await play();
    saveDocOptions({ ...loadDocOptions(), keepRevisions });
    reverse();
    const build = app.doc.build;
    vi.spyOn(app.doc, 'build').mockImplementation(async (pages, options = {}) => {
      options.onProgress?.(1, 3);
      await new Promise((go, stop) => {
        setTimeout(go, 1500);
        options.signal?.addEventListener('abort', () => stop(options.signal?.reason));
      });
      return build(pages, options);
    });
    const cancelled = save(app, 'save');
    await vi.waitFor(() => expect(app.get(statusLine)).toBe('Enregistrement : 2/3…'));
    cancelActions(app);
    expect([await cancelled, said(), state().dirty]).toEqual([false, 'Annulé (enregistrement).', true]);
    expect(onDisk().pages()).toEqual(['A', 'B', 'C']);

    const saved = save(app, 'save');
    await vi.waitFor(() => expect(app.doc.build).toHaveBeenCalledTimes(2));
    cancelActions(app);
    await vi.waitFor(() => expect(app.get(statusLine)).toBe('Enregistrement : 2/3…'));
    // As Escape does.
    cancelActions(app, { sparesSaves: true });
    expect([await saved, said()]).toEqual([true, told]);
    expect(onDisk().pages()).toEqual(['C', 'B', 'A']);
  },
);

test('a save that takes away signatures asks first, and the next one has none to ask about', async () => {
  const { app, reverse, state, said, files } = await play();
  const before = files.get('/a.pdf');
  Object.assign(state().sources[0] ?? {}, { signatureCount: 1 });
  reverse();
  await Promise.all([save(app, 'save'), answer('porte 1 signature numérique', 'Annuler')]);
  expect([files.get('/a.pdf') === before, state().dirty, said()]).toEqual([true, true, 'Annulé (enregistrement).']);
  await Promise.all([save(app, 'save'), answer('porte 1 signature numérique', 'Enregistrer')]);
  app.doc.undo();
  expect([await save(app, 'save'), state().dirty]).toEqual([true, false]);
});

test('a field of a signature that ended earlier is no longer shown once it was cleared and the document saved', async () => {
  const { app, state, onDisk } = await play(
    handmade('A', {
      catalog: '/AcroForm<</Fields[@field]>>',
      A: '/Annots[@field]',
      field: '<</Type/Annot/Subtype/Widget/FT/Sig/T(visa)/Rect[9 9 99 29]/AP<</N @look>>>>',
      look: '<</Subtype/Form/BBox[0 0 90 20]>> stream 0 0 90 20 re f',
    }),
  );
  app.doc.updateExtras(extras => ({ ...extras, clearSignatureFields: true }));
  expect(await save(app, 'save')).toBe(true);
  const { sources, dirty, extras } = state();
  expect([sources.map(({ bytes }) => pdfReaders(bytes).everything().includes('/Widget')), dirty]).toEqual([
    [false],
    false,
  ]);
  // One that is drawn from now on stays.
  expect([extras.clearSignatureFields, onDisk().everything().includes('/Widget')]).toEqual([undefined, false]);
});

test.each([
  ['plain', () => handmade('A B')],
  ['protected', () => protectedByQpdf(handmade('A B'), '', ['256', '--extract=n'])],
])('what is changed during the save of a %s file is not in it, and stays to be saved', async (_, file) => {
  const { app, core, reverse, state, said, onDisk } = await play(file());
  const { saveChunk } = core;
  vi.spyOn(core, 'saveChunk').mockImplementation((...piece) => {
    app.doc.update(pages => pages.slice(1));
    return saveChunk(...piece);
  });
  reverse();
  await save(app, 'save');
  expect([onDisk().pages(), state().pages.length, state().dirty]).toEqual([['B', 'A'], 1, true]);
  expect(said()).toContain('Les modifications faites pendant l’enregistrement restent à enregistrer.');
  app.doc.undo();
  expect(state().dirty).toBe(false);
});

test.each([
  ['plain', () => handmade('A'), 1],
  // The window goes on from what it has written.
  ['protected', () => protectedByQpdf(handmade('A'), '', ['256']), 0],
])('a letterhead is in a %s file once, however often it is saved', async (_, file, left) => {
  const { app, state, onDisk } = await play(file());
  const range = { from: 1, to: 0 };
  const letterhead = { name: 'b.pdf', bytes: handmade('B'), pageCount: 1, pageIndex: 0, pageByPage: false, range };
  app.doc.updateExtras(extras => withOverlays(extras, [{ ...letterhead, behind: true, position: 'bl', fit: true }]));
  for (const rotation of [0, 90]) {
    await save(app, 'save');
    expect(
      onDisk()
        .everything()
        .match(/\(B\)|\/OPdfModel\d+ Do/g),
    ).toHaveLength(2);
    app.doc.update(pages => pages.map(page => ({ ...page, rotation })));
  }
  expect(overlaysOf(state().extras)).toHaveLength(left);
});

test('a write that fails loses nothing, and is tried again at the same place without a question', async () => {
  const { app, core, reverse, state, picks, files, idle } = await play();
  vi.spyOn(core, 'saveCommit').mockResolvedValueOnce(locked('/b.pdf') as never);
  reverse();
  picks.push('/b.pdf');
  expect([await save(app, 'saveAs'), state().dirty, state().file?.name]).toEqual([false, true, 'a.pdf']);
  await answer('Enregistrement impossible', 'Réessayer');
  await idle();
  expect([files.has('/b.pdf'), state().dirty]).toEqual([true, false]);
});

test('where the server of the file does not answer, the document can be saved elsewhere', async () => {
  const { app, core, reverse, picks, idle, onDisk } = await play();
  vi.spyOn(core, 'hasChanged').mockRejectedValueOnce(new Error('ETIMEDOUT'));
  reverse();
  expect(await save(app, 'save')).toBe(false);
  picks.push('/b.pdf');
  await answer('ne répond pas', 'Enregistrer sous…');
  await idle();
  expect(onDisk('/b.pdf').pages()).toEqual(['C', 'B', 'A']);
});

test('a file that somebody else has written, or removed, is replaced only after a yes', async () => {
  const { app, reverse, state, picks, files, idle, onDisk } = await play();
  const theirs = handmade('Z');
  files.set('/a.pdf', theirs);
  reverse();
  const saving = save(app, 'save');
  await answer('d’autres modifications y ont été enregistrées', 'Annuler');
  expect([await saving, state().dirty, files.get('/a.pdf') === theirs]).toEqual([false, true, true]);

  picks.push('/b.pdf');
  await Promise.all([save(app, 'save'), answer('« a.pdf » a changé', 'Enregistrer sous…')]);
  expect([onDisk().pages(), onDisk('/b.pdf').pages(), state().file?.name]).toEqual([['Z'], ['C', 'B', 'A'], 'b.pdf']);

  files.delete('/b.pdf');
  await Promise.all([save(app, 'save'), answer('n’est plus dans', 'Enregistrer ici')]);
  expect([await save(app, 'save'), onDisk('/b.pdf').pages()]).toEqual([true, ['C', 'B', 'A']]);

  // Also when it comes to that only after a failure.
  vi.spyOn(app.platform, 'saveTo').mockRejectedValueOnce(new SaveFailure(locked('/b.pdf')));
  await save(app, 'save');
  files.set('/b.pdf', theirs);
  await answer('Enregistrement impossible', 'Réessayer');
  await answer('« b.pdf » a changé', 'Remplacer');
  await idle();
  expect(onDisk('/b.pdf').pages()).toEqual(['C', 'B', 'A']);
});

test('an archive that is saved unchanged under another name leaves its past behind', async () => {
  const archive = (pages: string) => handmade(pages, { ...xmp('Devis<pdfaid:part>2</pdfaid:part>') });
  const appended = await appendRevision(archive('OLD'), archive('NEW'), 'Relu');
  if ('refusal' in appended) throw new Error(appended.refusal);
  const { app, picks, files, onDisk } = await play(joinBytes([archive('OLD'), appended.update]));
  picks.push('/b.pdf');
  await save(app, 'saveAs');
  expect(onDisk('/b.pdf').pages()).toEqual(['NEW']);
  expect(await listRevisions(files.get('/b.pdf') as Uint8Array)).toHaveLength(1);
});

test('a file that has only got new dates is saved without a question', async () => {
  const { app, reverse, files, onDisk } = await play();
  files.set('/a.pdf', handmade('A B C'));
  reverse();
  expect([await save(app, 'save'), onDisk().pages()]).toEqual([true, ['C', 'B', 'A']]);
});

test('a name that the dialog has agreed to replace needs no second question, unless it is the document’s own', async () => {
  const { app, picks, files, onDisk } = await play();
  files.set('/b.pdf', handmade('Z'));
  picks.push('/b.pdf');
  expect([await save(app, 'saveAs'), onDisk('/b.pdf').pages()]).toEqual([true, ['A', 'B', 'C']]);
  files.set('/b.pdf', handmade('Z'));
  picks.push('/b.pdf');
  await Promise.all([save(app, 'saveAs'), answer('« b.pdf » a changé', 'Annuler')]);
  expect(onDisk('/b.pdf').pages()).toEqual(['Z']);
});

test('who corrects an electronic invoice is told once that its attached data have not changed', async () => {
  const invoice = handmade('A', {
    catalog: '/Names<</EmbeddedFiles<</Names[(factur-x.xml)@file]>>>>',
    file: '<</Type/Filespec/F(factur-x.xml)/EF<</F @data>>>>',
    data: '<<>> stream <xml/>',
  });
  const { app, said } = await play(invoice);
  const [block] = textBlocks(readPageText((await openPdf(invoice)).getPage(0)));
  const { key: id = '', runs = [], text: original = '' } = block ?? {};
  const told: boolean[] = [];
  for (const text of ['A', 'B', 'C']) {
    const edit = { id, runs, original, text, offset: [0, 10] } as const;
    app.doc.update(pages => pages.map(page => ({ ...page, textEdits: [edit] })));
    await save(app, 'save');
    told.push(said().includes('les données jointes à cette facture électronique n’ont pas changé'));
  }
  expect(told).toEqual([false, true, false]);
});

test('once a corrected name has left all pages, who saves is told where else the file has it', async () => {
  const letter = handmade('Martin Martin2', {
    info: '/Title(Certificat de Martin)',
    Martin2text: '<<>> stream BT /F 20 Tf 20 150 Td (Martin) Tj ET',
  });
  const { app, said, files } = await play(letter);
  const [block] = textBlocks(readPageText((await openPdf(letter)).getPage(0)));
  const { key: id = '', runs = [], text: original = '' } = block ?? {};
  const textEdits = [{ id, runs, original, text: 'Petit', offset: [0, 0] }] as const;
  const told: boolean[] = [];
  for (const corrected of [1, 2]) {
    app.doc.update(pages => pages.map((page, index) => (index < corrected ? { ...page, textEdits } : page)));
    await save(app, 'save');
    await tellOldNames(app, files.get('/a.pdf') as Uint8Array, app.get(documentState).snapshot);
    told.push(said().includes('« Martin » a quitté les pages, mais se lit encore ici : Propriétés.'));
  }
  expect(told).toEqual([false, true]);
});

const xmp = (title: string) => ({
  catalog: '/Metadata @xmp',
  xmp: `<<>> stream <x xmlns:dc="http://purl.org/dc/elements/1.1/"><r:RDF><dc:title><rdf:Alt><rdf:li>${title}</rdf:li></rdf:Alt></dc:title></r:RDF></x>`,
});
test.each([
  ['none', handmade('A'), 'Offre Martin'],
  ['the name of its file', handmade('A', { info: '/Title(offre Dupont)', ...xmp('Offre Dupont') }), 'Offre Martin'],
  ['the name with its extension', handmade('A', { info: '/Title(Offre Dupont.pdf)' }), 'Offre Martin'],
  ['one of its own', handmade('A', { info: '/Title(Toiture)', ...xmp('Toiture') }), 'Toiture'],
  ['one of its own in the XMP metadata', handmade('A', { info: '/Title(Offre Dupont)', ...xmp('Toiture') }), 'Toiture'],
])('a document whose title is %s, saved under another name', async (_title, bytes, expected) => {
  const { app, open, picks, files } = await play();
  await open('/Offre Dupont.pdf', bytes);
  picks.push('/Offre Martin.pdf', '/Offre Petit.pdf');
  await save(app, 'saveAs');
  const saved = await openPdf(files.get('/Offre Martin.pdf') as Uint8Array);
  expect([textAt(infoOf(saved), 'Title'), xmpTitle(saved) || expected]).toEqual([expected, expected]);
  await save(app, 'saveAs');
  const again = await openPdf(files.get('/Offre Petit.pdf') as Uint8Array);
  expect(textAt(infoOf(again), 'Title')).toBe(expected.replace('Martin', 'Petit'));
});

test.each([
  [new RangeError('Array buffer allocation failed'), 'La mémoire de l’ordinateur ne suffit pas'],
  [new Error('page 3'), 'n’a pas pu être préparé pour l’enregistrement : page 3'],
])('a build that fails with %s says so, and the document stays open', async (error, words) => {
  const { app, reverse, state } = await play();
  vi.spyOn(app.doc, 'build').mockRejectedValue(error);
  reverse();
  expect(await keepChanges(app, 'save')).toBe(false);
  await answer(words, 'Fermer');
  expect([state().dirty, state().pages.length]).toEqual([true, 3]);
});

test.each([
  ['edits that could not be applied', { failedTextEdits: 2 }, 'mais 2 modifications'],
  ['pictures that could not be written', { lostBinaries: 1 }, 'mais 1 image'],
  ['letters that no font has', { missingLetters: new Set('你好') }, 'sur les pages : 你 好'],
])('%s are told', async (_, result, told) => {
  const { app, said } = await play();
  const built = await app.doc.build();
  vi.spyOn(app.doc, 'build').mockResolvedValue({ ...built, ...result });
  await save(app, 'save');
  expect(said()).toContain(told);
});

test('all restrictions stay in force through two saves; the selection stays, and undo starts again', async () => {
  const denied = ['--print=low', '--assemble=n', '--extract=n', '--annotate=n', '--form=n'];
  const original = protectedByQpdf(handmade('A B C'), 'user', ['256', ...denied]);
  const { app, open, state, said, select, onDisk, idle } = await play();
  await open('/a.pdf', original);
  await answer('est protégé par un mot de passe', 'Ouvrir', 'user');
  await idle();
  select(1);
  const { edition } = state();

  for (const title of ['un', 'deux']) {
    app.doc.updateExtras(extras => ({ ...extras, info: { ...extras.info, title } }));
    await save(app, 'save');
    expect(said()).toBe('Enregistré et protégé par mot de passe : /a.pdf');
    expect([state().canUndo, state().dirty, state().edition]).toEqual([false, false, edition]);
  }
  expect(onDisk('/a.pdf', 'user').qpdf('--show-encryption')).toBe(
    pdfReaders(original, 'user').qpdf('--show-encryption'),
  );
  expect([app.get(authorRights).assemblyDenied, [...app.get(selection).pages]]).toEqual([true, [state().pages[1]?.id]]);
});

test('a document whose author forbids changes is saved only once his password has lifted that', async () => {
  const { app, said, files } = await play(protectedByQpdf(handmade('A'), '', ['256', '--modify=none']));
  const before = files.get('/a.pdf');
  expect([await save(app, 'save'), files.get('/a.pdf') === before]).toEqual([false, true]);
  expect(said()).toContain('l’auteur de ce document interdit les modifications');
  await answer('Droits du document', 'Lever les restrictions', 'faux');
  await answer('n’est pas celui des droits', 'Lever les restrictions', 'owner');
  await vi.waitFor(() => expect(said()).toContain('Restrictions levées'));
  expect(await save(app, 'save')).toBe(true);
});

const signed = handmade('A B', {
  catalog: '/AcroForm<</Fields[@field]/SigFlags 3>>',
  A: '/Annots[@field]',
  field: widget('/FT/Sig/T(s)/V<</Type/Sig/ByteRange[0 1 2 3]/Contents<3082>>>'),
});

test('a signed file is written as it was opened, and once it is changed only after a yes, without its signatures', async () => {
  const { app, files, picks, reverse, said, state } = await play(signed);
  expect(said()).toContain('1 signature(s)');
  picks.push('/b.pdf');
  expect([await save(app, 'save'), await save(app, 'saveAs')]).toEqual([true, true]);
  for (const path of ['/a.pdf', '/b.pdf']) expect(files.get(path)).toEqual(signed);

  reverse();
  const saving = save(app, 'save');
  await answer('Pour la garder, annulez, puis choisissez Traitement avancé › Enregistrer une révision.', 'Annuler');
  expect([await saving, files.get('/b.pdf')]).toEqual([false, signed]);

  const unsigned = save(app, 'save');
  await answer('porte 1 signature numérique', 'Enregistrer');
  expect(await unsigned).toBe(true);
  // Nobody prints a signature that the file no longer has.
  expect(state().sources.map(({ bytes }) => bytes)).toEqual([files.get('/b.pdf')]);
});

test.each(['/EFOpen', '/Absent'])(
  'attachments that alone are encrypted (%s) ask at the first save, not before',
  async event => {
    const security = {
      userPassword: 'pj',
      ownerPassword: '',
      permissions: ALL_PERMISSIONS,
      scope: 'attachments',
    } as const;
    const text = Buffer.from(await encryptDocument(await openPdf(richPdf()), security)).toString('latin1');
    expect(text).toContain('/EFOpen');
    const { app, said, reverse, onDisk } = await play(Buffer.from(text.replace('/EFOpen', event), 'latin1'));
    expect(said()).toMatch(/^Ouvert : /);

    reverse();
    const saving = save(app, 'save');
    await answer('Les pièces jointes', 'OK', 'faux');
    await answer('Mot de passe incorrect.', 'OK', 'pj');
    expect([await saving, await save(app, 'save')]).toEqual([true, true]);
    const saved = onDisk('/a.pdf', 'pj');
    expect(saved.qpdf('--show-attachment=facture.xml')).toBe('<facture>A</facture>');
    expect(saved.qpdf('--show-encryption')).toContain('file encryption method: AESv3');
  },
);

test.each([
  ['a signed page of another file is taken', 'X', 'A', true],
  ['only another page of that file is', 'X', 'B', false],
  ['nothing is left of the signed file itself', signed, 'X', true],
])('when %s, signatures end or not', async (_, own, taken, ends) => {
  const { app, state } = await play(typeof own === 'string' ? handmade(own) : own);
  const { pages } = await app.doc.load([{ name: 'b.pdf', bytes: taken === 'X' ? handmade(taken) : signed }]);
  app.doc.update(() => [pages[taken === 'B' ? 1 : 0] as PageRef]);
  const saving = save(app, 'save');
  if (ends) await answer('porte 1 signature numérique', 'Enregistrer');
  expect([await saving, state().dirty]).toEqual([true, false]);
});
