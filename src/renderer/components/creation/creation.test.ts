/*
 * Plays the creation and attachments features together in a simulated window, from files that are
 * dropped, picked or given to the answers in the dialogs. `play` supplies a desktop whose
 * converters make tiny PDF files, and the text of their pages tells which source they came from.
 * So the list that `pages` reads back proves both what was converted and in which order. The tests
 * replace single members of the desktop to bring about failures, endless conversions or missing
 * programs.
 */
import { expect, test, vi } from 'vitest';
import { answer } from '../../../../test/answer';
import { handmade } from '../../../../test/fixtures/handmade';
import { photograph } from '../../../../test/fixtures/photograph';
import { pdfReaders } from '../../../../test/pdfReaders';
import { playDocuments } from '../../../../test/playDocuments';
import { restrict } from '../../../../test/playWindow';
import type { Desktop } from '../../../bridge/contract';
import type { NamedFile } from '../../pdf/creation/images';
import { cancelActions } from '../../window/runner';
import { attachmentsFeature } from '../attachments/feature';
import { creationFeature } from './feature';

// There is no canvas here.
vi.mock('../../pdf/creation/images', () => ({
  // Fewer than four bytes count as an unreadable picture, so 'vide.jpg' throws. Other pictures
  // become one page each, labelled with the name without its punctuation: 'photo.jpg' gives
  // 'photojpg'. The spaces between the labels separate the pages.
  imageFilesToPdf: async (files: readonly NamedFile[]) => {
    for (const { name, bytes } of files) if (bytes.length < 4) throw new Error(`« ${name} » est illisible`);
    return handmade(files.map(({ name }) => name.replace(/\W/g, '')).join(' '));
  },
}));

// The page carries the text itself, so 'note.txt' must read 'Bonjour' in the end.
vi.mock('../../pdf/creation/text', () => ({ textToPdf: async (text: string) => handmade(text) }));

const text = (text: string) => new TextEncoder().encode(text);
const JPEG = Uint8Array.of(0xff, 0xd8, 0xff, 0xe0);
/**
 * 'abîmé.pdf' is a header with nothing behind it, and 'coupé.jpg' is a real photograph without its
 * last nine bytes: it can still be converted, but counts as incomplete. A name that is not listed
 * here gets the content « ? » when it is dropped.
 */
const FILES: Record<string, Uint8Array> = {
  'a.pdf': handmade('A'),
  'b.pdf': handmade('B'),
  'abîmé.pdf': text('%PDF-1.7'),
  'Lettre.docx': text('lettre'),
  'Note.odt': text('note'),
  'page.html': text('<p>page'),
  'note.txt': text('Bonjour'),
  'photo.jpg': JPEG,
  'coupé.jpg': photograph(1).subarray(0, -9),
  'plan.png': JPEG,
  'vide.jpg': new Uint8Array(),
};

/**
 * `members` is spread last, so a test can replace any default of the desktop.
 */
async function play(members: Partial<Desktop> = {}) {
  const runs: string[][] = [];
  const played = playDocuments([creationFeature, attachmentsFeature], {
    officeConverter: async () => 'libreoffice',
    async convertOffice(files) {
      const names = (files as NamedFile[]).map(({ name }) => name);
      // One entry per call, not per document: this shows whether documents were converted
      // together.
      runs.push(names);
      // The page reads as the first letter of the name, 'L' for 'Lettre.docx'. The name returned
      // here is 'Lettre.docx.pdf', whereas the tests expect 'Lettre.pdf' in the window.
      return names.map(name => ({ name: `${name}.pdf`, bytes: handmade(name.slice(0, 1)) }));
    },
    webToPdf: async () => ({ bytes: handmade('W') }),
    pathForFile: file => `/${(file as File).name}`,
    // A path that can be listed is a folder; the rejection is what tells a file from it.
    listFolder: path => (path === '/dossier' ? Promise.resolve([]) : Promise.reject(new Error('ENOTDIR'))),
    ...members,
  });
  // The keys have the same form as the paths from `pathForFile`, a slash and the name, so that a
  // dropped file is found again by its path.
  for (const [name, bytes] of Object.entries(FILES)) played.files.set(`/${name}`, bytes);
  await played.ready();
  return {
    ...played,
    runs,
    // The event must be cancelable, because the listener claims a drop by preventing its default.
    drop(...names: string[]) {
      const files = names.map(name => new File([new Uint8Array(FILES[name] ?? text('?'))], name));
      dispatchEvent(
        Object.assign(new Event('drop', { cancelable: true }), { dataTransfer: { types: ['Files'], files } }),
      );
    },
    // Builds the document first, so the pages read are those of the current edits.
    pages: async () => pdfReaders((await played.app.doc.build()).bytes).pages(),
  };
}

test('files of all kinds become one document, in their order, or one each', async () => {
  const { drop, said, state, elsewhere, pages, runs, idle } = await play();
  const names = ['Lettre.docx', 'photo.jpg', 'plan.png', 'a.pdf', 'page.html', 'Note.odt'];
  drop(...names);
  await answer('6 fichiers à convertir', 'Un seul PDF (réunis dans l’ordre)');
  // Six files but five conversions: 'a.pdf' is a PDF already.
  await vi.waitFor(() => expect(said()).toBe('5 fichier(s) converti(s) en PDF et réunis : pensez à l’enregistrer.'));
  expect(await pages()).toEqual(['L', 'photojpg', 'planpng', 'A', 'W', 'N']);
  // Both Office documents go to the converter in a single call although four files lie between
  // them, and their pages still return to the first and last place.
  expect([state().file, state().dirty, runs]).toEqual([
    { name: 'Fusion.pdf', madeOf: '/Lettre.docx' },
    true,
    [['Lettre.docx', 'Note.odt']],
  ]);

  // The same files meet another question now, because a document is open.
  drop(...names);
  await answer('Lettre.docx, photo.jpg', 'Les ouvrir en PDF (un document par fichier)');
  // 'Fusion.pdf' keeps this window, so all six documents open elsewhere. In an empty window the
  // first would have stayed here.
  await vi.waitFor(() => expect(elsewhere).toHaveLength(6));
  await idle();
  expect(elsewhere).toEqual(['Lettre.pdf', 'photo.pdf', 'plan.pdf', 'a.pdf', 'page.pdf', 'Note.pdf']);
});

test('what a web page lacks is told once it is open, and asked before it joins others', async () => {
  const webToPdf = async () => ({ bytes: handmade('W'), leftOut: ['menu.html', 'corps.html'] });
  const { drop, said, state } = await play({ webToPdf });
  // A single file on an empty window is converted without a question.
  drop('page.html');
  await vi.waitFor(() => expect(said()).toMatch(/« page.pdf » : il manque 2 fichier.*menu.html, corps.html/));
  drop('page.html', 'a.pdf');
  await answer('page.html', 'Les ouvrir en un seul PDF (réunis dans l’ordre)');
  // Once joined, the gaps of the page would be hard to notice, so the user is asked beforehand.
  // Cancelling leaves the document from the first drop open.
  await answer('menu.html, corps.html', 'Annuler');
  expect(state().file?.name).toBe('page.pdf');
});

test.each([['coupé.jpg'], ['photo.jpg', 'coupé.jpg']])(
  'a picture whose copy was broken off is told before it joins others',
  async (...pictures) => {
    const { drop, state } = await play();
    // With 'a.pdf' there are at least two files even in the first case, which is what brings up
    // the question about joining.
    drop(...pictures, 'a.pdf');
    await answer('à convertir', 'Un seul PDF (réunis dans l’ordre)');
    await answer('fichier d’origine incomplet', 'Annuler');
    expect(state().file).toBeNull();
  },
);

test('files that fail keep no other back, and each is named with its reason', async () => {
  // One protected document makes the whole call fail, so 'Lettre.docx' can succeed only through a
  // call without 'Note.odt'.
  const convertOffice = vi.fn<Desktop['convertOffice']>(async files => {
    const documents = files as NamedFile[];
    if (documents.some(({ name }) => name === 'Note.odt')) throw new Error('« Note.odt » est protégé');
    return documents.map(({ name }) => ({ name: `${name}.pdf`, bytes: handmade(name.slice(0, 1)) }));
  });
  const { drop, said, state, elsewhere, notOpened, pages, idle } = await play({ convertOffice });
  const names = ['photo.jpg', 'vide.jpg', 'plan.png', 'Note.odt', 'Lettre.docx'];
  drop(...names);
  await answer('5 fichiers à convertir', 'Un PDF par fichier');
  await vi.waitFor(() => expect(notOpened).toHaveLength(2));
  expect(notOpened).toEqual([expect.stringContaining('« vide.jpg »'), '« Note.odt » est protégé']);
  // The first document that succeeds takes the empty window and the others open elsewhere, still
  // in the order of the drop.
  expect([state().file?.name, ...elsewhere]).toEqual(['photo.pdf', 'plan.pdf', 'Lettre.pdf']);
  expect(said()).toBe('3 fichier(s) converti(s) en PDF, un document par fichier : pensez à l’enregistrer.');

  // One document without them is for the user to allow.
  const { snapshot } = state();
  // Cancelling comes first, as the unchanged snapshot is compared with the one taken before the
  // loop. The second round then does insert the pages.
  for (const choice of ['Annuler', 'Continuer avec les autres']) {
    drop(...names, 'abîmé.pdf');
    await answer('photo.jpg, vide.jpg', 'Insérer leurs pages dans le document ouvert');
    await answer('« abîmé.pdf » ne peut pas être ouvert', choice);
    await idle();
    if (choice === 'Annuler') expect([said(), state().snapshot]).toEqual(['Annulé (conversion).', snapshot]);
  }
  // The first 'photojpg' is the page that was open already. The other three are inserted;
  // 'vide.jpg', 'Note.odt' and 'abîmé.pdf' are left out.
  expect(await pages()).toEqual(['photojpg', 'photojpg', 'planpng', 'L']);
});

test('what can’t be converted at all, or is cancelled, leaves the document as it is', async () => {
  // This promise doesn't settle, so the conversion is still running when the test cancels it.
  const convertOffice = vi.fn<Desktop['convertOffice']>(() => new Promise(() => {}));
  const { app, open, drop, said, state, elsewhere } = await play({ convertOffice });
  await open('/b.pdf', handmade('B'));
  const { snapshot } = state();

  drop('vide.jpg');
  await answer('vide.jpg', 'Les ouvrir en PDF (un document par fichier)');
  // When the one file fails, nothing is left to open and the whole action ends as an error.
  await vi.waitFor(() => expect(said()).toContain('Erreur (création de PDF) : « vide.jpg »'));

  drop('page.html', 'Lettre.docx');
  await answer('Lettre.docx', 'Insérer leurs pages dans le document ouvert');
  await vi.waitFor(() => expect(convertOffice).toHaveBeenCalled());
  // The progress has reached the second of two files. Cancelling this late must still insert
  // nothing, not even the page of 'page.html'.
  expect(said()).toBe('Conversion des fichiers : 2/2…');
  cancelActions(app);
  await vi.waitFor(() => expect(said()).toBe('Annulé (conversion).'));
  expect([state().snapshot, elsewhere]).toEqual([snapshot, []]);
});

test('dropped files come after the selected pages or are attached, unless the author forbids it', async () => {
  const { app, open, drop, select, pages, said, state } = await play();
  await open('/a.pdf', handmade('A1 A2'));
  // Page 0 is the first, so the new pages have to land between 'A1' and 'A2'.
  select(0);
  drop('Lettre.docx', 'b.pdf');
  await answer('Fichiers déposés', 'Insérer leurs pages dans le document ouvert');
  await vi.waitFor(() => expect(said()).toBe('2 page(s) ajoutée(s) depuis Lettre.pdf, b.pdf'));
  expect(await pages()).toEqual(['A1', 'L', 'B', 'A2']);

  drop('Lettre.docx', 'b.pdf');
  await answer('Fichiers déposés', 'Les joindre au document (pièces jointes)');
  await vi.waitFor(() => expect(said()).toBe('2 fichier(s) joint(s) : pensez à enregistrer le document.'));
  // Attachments keep their own names and types: 'Lettre.docx' is not turned into a PDF.
  expect(state().extras.attachments?.map(({ name }) => name)).toEqual(['Lettre.docx', 'b.pdf']);

  // Without the right to assemble pages, the choice to insert is missing from the dialog rather
  // than refused afterwards. The dialog stays open after the failed answer, hence « Annuler »
  // next.
  restrict(app, { assembling: false });
  drop('page.html');
  await expect(answer('page.html', 'Insérer leurs pages dans le document ouvert')).rejects.toThrow('has no button');
  await answer('page.html', 'Annuler');
});

test('each file can become an attachment of one message, and none is opened', async () => {
  const mailDocuments = vi.fn(async (files: { name: string }[]) => ({
    result: 'sent' as const,
    names: files.map(({ name }) => name),
  }));
  const { drop, said, state } = await play({ mailDocuments });
  drop('Lettre.docx', 'b.pdf');
  await answer('2 fichiers à convertir', 'Un PDF par fichier, joints à un nouvel e-mail (sans les enregistrer)');
  await vi.waitFor(() => expect(said()).toContain('2 PDF créé(s) et remis à votre messagerie'));
  // 'b.pdf' goes along under its own name, beside the converted letter.
  expect(mailDocuments.mock.calls[0]?.[0].map(({ name }) => name)).toEqual(['Lettre.pdf', 'b.pdf']);
  expect(state().file).toBe(null);
});

test('a folder and a file of another type are named, dropped or given by another program; PDF files open at once', async () => {
  // Stands in until the feature starts and registers its own listener through `onOpenPaths`.
  let give = (_paths: string[]) => {};
  const { app, drop, state, notOpened, said, files, idle } = await play({
    fileInfo: async paths => paths.map(() => null),
    onOpenPaths(listener) {
      give = listener;
      return () => {};
    },
  });
  // '/numérisation' has no extension, so its type can be told only from its JPEG bytes.
  files.set('/archive.zip', text('?')).set('/numérisation', JPEG);
  give(['/dossier', '/archive.zip', '/numérisation']);
  await vi.waitFor(() => expect(state().file?.name).toBe('numérisation.pdf'));
  await idle();
  // `splice(0)` also empties the list, so the second half of the test sees just its own refusals.
  expect(notOpened.splice(0)).toEqual([
    expect.stringContaining('« dossier » est un dossier'),
    expect.stringContaining('« archive.zip » n’est pas ouvert'),
  ]);
  // An open document would bring up the question for dropped files, and 'a.pdf' below must open at
  // once.
  await app.doc.close();

  drop('dossier', 'archive.zip');
  await vi.waitFor(() => expect(said()).toContain('Fichier non pris en charge'));
  expect(notOpened).toEqual([
    expect.stringContaining('« dossier » est un dossier'),
    expect.stringContaining('« archive.zip » n’est pas ouvert'),
  ]);
  drop('a.pdf');
  // The location is kept, which shows that the PDF was opened from its place and not as a new
  // document.
  await vi.waitFor(() => expect(state().file).toMatchObject({ name: 'a.pdf', location: '/a.pdf' }));
});

test('Office documents become one; without their program a sentence says so, and plain text does without', async () => {
  // Read anew at each call of `officeConverter`, so the change further down takes effect in the
  // same window.
  let converter: 'libreoffice' | null = null;
  const { app, said, pages, drop } = await play({
    officeConverter: async () => converter,
    pickPaths: async () => ['/Lettre.docx', '/Note.odt'],
  });
  app.command('officeToPdf');
  await vi.waitFor(() => expect(said()).toContain('ni Microsoft Office ni LibreOffice'));
  drop('Lettre.docx');
  await vi.waitFor(() => expect(said()).toContain('« Lettre.docx » n’a pas pu être converti : ni Microsoft Office'));
  // Plain text needs no Office program, so it is converted while `converter` is still null.
  drop('note.txt');
  await vi.waitFor(() => expect(said()).toContain('1 fichier(s) converti(s)'));
  expect(await pages()).toEqual(['Bonjour']);
  app.doc.close();

  converter = 'libreoffice';
  app.command('officeToPdf');
  await vi.waitFor(() => expect(said()).toBe('2 document(s) converti(s) en PDF : pensez à l’enregistrer.'));
  expect(await pages()).toEqual(['L', 'N']);
});
