/*
 * Plays the portfolio's actions on whole documents and checks the attachments, the layout, the
 * saved bytes and what the user is told. `play` opens a document and loads its attachments before
 * it returns. Its getters read the state at each call, so a test calls them again after each step.
 * Answers of the platform, such as the chosen folder, are given through `members`. The last test
 * draws the panel and works through its buttons instead of calling the actions.
 */
import { flushSync } from 'react-dom';
import { expect, test, vi } from 'vitest';
import { answer } from '../../../../../test/answer';
import { draw } from '../../../../../test/draw';
import { handmade } from '../../../../../test/fixtures/handmade';
import { pdfReaders } from '../../../../../test/pdfReaders';
import { playDocuments } from '../../../../../test/playDocuments';
import { MOST_LISTED } from '../../../../bridge/folders';
import { type Attachment, attachmentId } from '../../../../core/document/attachment';
import { buildEnvelope } from '../../../../core/envelopes/buildEnvelope';
import { latin1Bytes } from '../../../../core/pdf/strings';
import { attachments, loadAttachments } from '../../../state/attachments/attachments';
import { save } from '../../files/saving/save';
import AttachmentsPanel from '../AttachmentsPanel';
import { attachFiles } from '../attachFiles';
import { renameAttached, saveAllAttached } from '../attachmentActions';
import { attachmentsFeature } from '../feature';
import { addDiskFolder } from './addToPortfolio';
import { createFolder, removeFiles, removePortfolioFolder, setValue } from './portfolioActions';

/** With folders and columns as another program writes them: one has a key that we would not choose. */
const PORTFOLIO = {
  catalog:
    '/Collection<</Type/Collection/View/D/D(<1>devis.txt)/Schema<<' +
    '/N<</Subtype/F/N(Nom)/O 1>>/Co#FBt#20HT<</Subtype/N/N(Montant)/O 2/E true>>/Le<</Subtype/D/N(Signature)/O 3>>>>' +
    '/Sort<</S/N/A true>>/Folders @root>>' +
    '/Names<</EmbeddedFiles<</Names[(<1>devis.txt)@a(<2>devis.txt)@b(lettre.txt)@c(avis.txt)@d]>>>>',
  root: '<</Type/Folder/ID 0/Name(Racine)/Child @one>>',
  one: '<</Type/Folder/ID 1/Name(Lot 1)/Parent @root/Next @two>>',
  two: '<</Type/Folder/ID 2/Name(Lot 2)/Parent @root/Desc(Gros œuvre)>>',
  a: '<</Type/Filespec/F(devis.txt)/EF<</F @da>>/CI<</Co#FBt#20HT 30>>>>',
  b: '<</Type/Filespec/F(devis.txt)/EF<</F @db>>/CI<</Co#FBt#20HT<</D 7/P(EUR)>>>>>>',
  c: '<</Type/Filespec/F(lettre.txt)/EF<</F @dc>>>>',
  d: '<</Type/Filespec/F(avis.txt)/EF<</F @dd>>/CI<</Co#FBt#20HT 12>>>>',
  da: '<</Type/EmbeddedFile>> stream lot 1',
  db: '<</Type/EmbeddedFile>> stream lot 2',
  dc: '<</Type/EmbeddedFile>> stream lettre',
  dd: '<</Type/EmbeddedFile>> stream avis',
};

async function play(members?: Parameters<typeof playDocuments>[1], bytes = handmade('A', PORTFOLIO)) {
  const played = playDocuments([attachmentsFeature], members);
  await played.open('/a.pdf', bytes);
  await loadAttachments(played.app);
  // Empty as long as the attachments are not in the state, hence the loading before it.
  const list = () => played.app.get(attachments) ?? [];
  return {
    ...played,
    list,
    places: () => list().map(attachmentId),
    // The cast hides an `undefined` for a place that no file has, so the place must be the one
    // after the last rename or removal.
    file: (place: string) => list().find(file => attachmentId(file) === place) as Attachment,
    layout: () => played.state().extras.portfolio,
  };
}

test('a portfolio is arranged, saved for other programs, and undone step by step', async () => {
  const disk = { '/Plans/a.txt': 'plan a', '/Plans/Étages/b.txt': 'plan b' };
  const { app, files, file, places, layout, said } = await play({
    pickFolder: async () => '/Plans',
    listFolder: async () => Object.keys(disk),
  });
  // Under the same paths that `listFolder` gives, so that reading the folder finds its files.
  for (const [path, text] of Object.entries(disk)) files.set(path, latin1Bytes(text));
  // Kept with `start` for the comparison after the undos.
  const before = places();
  const start = layout();
  expect([before, start?.initial]).toEqual([
    ['Lot 1/devis.txt', 'Lot 2/devis.txt', 'lettre.txt', 'avis.txt'],
    'Lot 1/devis.txt',
  ]);

  // The layout names its first file by place, so the rename has to carry `initial` along to `Lot
  // 1/offre.txt`.
  await renameAttached(app, file('Lot 1/devis.txt'), 'offre.txt');
  expect([places(), layout()?.initial]).toEqual([['Lot 1/offre.txt', ...before.slice(1)], 'Lot 1/offre.txt']);
  const amount = layout()?.fields.find(({ kind }) => kind === 'number');
  if (!amount) throw new Error('no column');
  await setValue(app, file('Lot 1/offre.txt'), amount, '1 234,5');
  await addDiskFolder(app, 'Lot 2');
  expect(said()).toContain('« Plans » ajouté au porte-documents (2 fichier(s))');
  // The first four places are the files that were there before; added ones come after them.
  expect(places().slice(4)).toEqual(['Lot 2/Plans/a.txt', 'Lot 2/Plans/Étages/b.txt']);

  await save(app, 'save');
  // The saved bytes are read by another program, so the names are checked in the file itself and
  // not just in the state.
  const { qpdf } = pdfReaders(files.get('/a.pdf') as Uint8Array);
  const listed = qpdf('--list-attachments');
  for (const name of ['offre.txt', 'devis.txt', 'lettre.txt', 'a.txt', 'b.txt']) expect(listed).toContain(name);

  // One step each for the rename, the value and the folder, whose two files come as one. Saving in
  // between neither adds a step nor takes one away.
  for (let step = 0; step < 3; step++) app.doc.undo();
  expect([places(), layout()]).toEqual([before, start]);
});

test('a file that is removed is not shown first any more, and a folder goes with all that is in it', async () => {
  const { app, file, places, layout, state } = await play();
  // This is the file that `/D` of the catalog shows first, so `initial` must go with it.
  await removeFiles(app, [file('Lot 1/devis.txt')]);
  expect([places(), layout()?.initial]).toEqual([['Lot 2/devis.txt', 'lettre.txt', 'avis.txt'], undefined]);

  await createFolder(app, 'Lot 2/Vide');
  // An empty folder goes without a question.
  await removePortfolioFolder(app, 'Lot 2/Vide');
  expect(layout()?.folders).toEqual(['Lot 1', 'Lot 2']);
  // Not awaited yet: `Lot 2` holds a file, so the removal waits for the answer given on the next
  // line, and awaiting it here would never end.
  const removed = removePortfolioFolder(app, 'Lot 2');
  await answer('« Lot 2 » et ses 1 fichier(s)', 'Retirer');
  await removed;
  expect([places(), state().extras.portfolio?.folders]).toEqual([['lettre.txt', 'avis.txt'], ['Lot 1']]);
});

test('a cover names the files that are there, and nothing is left of one that was removed', async () => {
  // Each file contains its own name, which fixes the sizes on the cover: `lettre.txt` is 10 bytes.
  const pieces = ['plan.txt', 'Licenciement Durand.txt', 'lettre.txt'].map(name => ({
    name,
    bytes: latin1Bytes(name),
  }));
  const request = { title: 'Dossier', sender: '', message: 'Relu (2)', files: pieces };
  const { app, file, files, state } = await play({}, await buildEnvelope(request, null, { kind: 'portfolio' }));
  await removeFiles(app, [file('Licenciement Durand.txt')]);
  // Read anew at each call, since the cover's text is expected to follow the removal: three files
  // less one make « 2 fichiers ».
  const summaryIn = () => state().pages[0]?.objects.flatMap(object => (object.kind === 'text' ? object.text : []))[0];
  expect(summaryIn()).toMatch(/^2 fichiers réunis — /);
  // The rename leaves the contents alone, so the cover gives `plan définitif.txt` the 8 bytes of
  // `plan.txt`. With `avis.txt`, 4 bytes, there are three files again.
  await renameAttached(app, file('plan.txt'), 'plan définitif.txt');
  await attachFiles(app, [{ name: 'avis.txt', bytes: latin1Bytes('avis') }]);
  await save(app, 'save');

  const { pages, everything, qpdf } = pdfReaders(files.get('/a.pdf') as Uint8Array);
  expect(pages()[0]).toMatch(
    /Pièces jointes \(3\)\s+•\s+plan définitif.txt — 8 o\s+•\s+lettre.txt — 10 o\s+•\s+avis.txt — 4 o\s+Pour ouvrir/,
  );
  // The name must be gone from the contents as well as from the list of attachments.
  expect([everything(), qpdf('--list-attachments')].join()).not.toContain('Durand');
});

test('where another program’s cover goes on naming a file that was removed, the user learns it', async () => {
  // Names `lettre.txt` and `avis.txt` but not `devis.txt`, so the first removal below gives no
  // warning and the second does.
  const text = 'BT /F 9 Tf 9 99 Td (Lot : lettre.txt, avis.txt) Tj ET';
  const { app, file, said } = await play({}, handmade('A', { ...PORTFOLIO, Atext: `<<>> stream ${text}` }));
  await removeFiles(app, [file('Lot 1/devis.txt')]);
  expect(said()).not.toContain('nomme encore');
  await removeFiles(app, [file('lettre.txt')]);
  expect(said()).toContain('La première page nomme encore « lettre.txt »');
});

test('files that are saved together keep the folders within the one that is shown', async () => {
  // Records the names it is asked for, which is all that this test looks at.
  const asked = vi.fn(async (_title: string, _names: string[]) => null);
  const { app, list, file } = await play({ prepareFiles: asked });
  await saveAllAttached(app, list());
  // With `Lot 2` shown, its prefix falls away and `Lot 2/devis.txt` becomes `devis.txt`.
  // `lettre.txt` lies outside that folder and keeps its name.
  await saveAllAttached(app, [file('Lot 2/devis.txt'), file('lettre.txt')], 'Lot 2');
  expect(asked.mock.calls.map(([, names]) => names)).toEqual([
    ['Lot 1/devis.txt', 'Lot 2/devis.txt', 'lettre.txt', 'avis.txt'],
    ['devis.txt', 'lettre.txt'],
  ]);
});

// A number, or a string that begins with `D:`, is the value to be stored; another string is part
// of the refusal. `1 234,5` has a space for the thousands and a decimal comma, and `5/3/2024` puts
// the day first, which gives 5 March. 31 February is refused and not moved into March.
test.each([
  ['number', '1 234,5', 1234.5],
  ['number', '12,3,4', '« 12,3,4 » n’est pas un nombre.'],
  ['date', '5/3/2024', 'D:20240305'],
  ['date', '31/02/2024', 'Date incompréhensible'],
])('the %s « %s » typed in a column', async (kind, typed, result) => {
  const { app, file, layout, said } = await play();
  const field = layout()?.fields.find(field => field.kind === kind);
  if (!field) throw new Error('no column');
  const values = () => file('lettre.txt').values;
  await setValue(app, file('lettre.txt'), field, typed);
  const isRefused = typeof result === 'string' && !result.startsWith('D:');
  if (isRefused) expect([values(), said()]).toEqual([undefined, expect.stringContaining(result)]);
  else expect(values()).toEqual({ [field.key]: result });
  // A blank takes the value away. With none left, `values` is `undefined` and not an empty object;
  // after a refusal it was so already.
  await setValue(app, file('lettre.txt'), field, ' ');
  expect(values()).toBeUndefined();
});

test('of a folder with more files than can be listed, nothing is added unasked', async () => {
  const { app, places } = await play({
    pickFolder: async () => '/Tout',
    // Reaching the limit exactly is enough for the question, which therefore says « au moins ».
    listFolder: async () => Array.from({ length: MOST_LISTED }, (_, at) => `/Tout/${at}.txt`),
  });
  const before = places();
  // Left pending, because the addition waits for the answer on the next line.
  const added = addDiskFolder(app, '');
  await answer(`au moins ${MOST_LISTED} fichiers`, 'Annuler');
  await added;
  expect(places()).toEqual(before);
});

test('the view enters folders, sorts, and removes what is ticked there', async () => {
  const { app, places } = await play();
  const panel = draw(app, <AttachmentsPanel />);
  const rows = () => [...panel.querySelectorAll('tbody tr')];
  const texts = () => rows().map(row => row.textContent);
  // Clicks the first button or input whose `aria-label` or text is exactly `label`. `within`
  // narrows the search to one row when several have the same button. `flushSync` lets the rows be
  // read right after the click.
  const press = (label: string, within: Element = panel) => {
    const buttons = [...within.querySelectorAll<HTMLElement>('button, input')];
    const button = buttons.find(button => [button.getAttribute('aria-label'), button.textContent].includes(label));
    if (!button) throw new Error(`no button « ${label} »`);
    flushSync(() => button.click());
  };
  // Folders come first with their counts, then the files by name, as the layout sorts them.
  // `avis.txt12` is the name and the amount, joined by `textContent`.
  expect(texts()).toEqual(['Lot 1 (1)', 'Lot 2 (1)', 'avis.txt12', 'lettre.txt']);
  // The layout's sort doesn't count as a click, so the first press sorts ascending and it takes
  // the second to turn the order round.
  press('Nom');
  press('Nom');
  expect(texts().slice(2)).toEqual(['lettre.txt', 'avis.txt12']);
  // Ticked at the root and still ticked when `Lot 2` is entered: the removal there must leave this
  // file alone.
  press('Sélectionner lettre.txt');
  press('Ouvrir le dossier', rows()[1]);
  expect(texts()).toEqual(['devis.txt7']);
  // Entering a folder replaces the rows, and the focus has to move to the first new one for the
  // keys to go on.
  expect(document.activeElement).toBe(rows()[0]);
  press('Tout sélectionner');
  press('Retirer les fichiers sélectionnés');
  // The button doesn't wait for the removal, so the test does. `Lot 2` stays open without files,
  // because the layout itself lists it as a folder.
  await vi.waitFor(() => expect(places()).toEqual(['Lot 1/devis.txt', 'lettre.txt', 'avis.txt']));
  expect(panel.textContent).toContain('Ce dossier est vide.');
});
