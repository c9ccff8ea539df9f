import { expect, onTestFinished, test, vi } from 'vitest';
import { answer } from '../../../../test/answer';
import { handmade, outline, widget } from '../../../../test/fixtures/handmade';
import { pdfReaders } from '../../../../test/pdfReaders';
import { playDocuments } from '../../../../test/playDocuments';
import { restrict } from '../../../../test/playWindow';
import type { Pages } from '../../../core/document/pageList';
import { loadBookmarks } from '../../state/document/sourceLists';
import { readForms } from '../../state/forms/forms';
import { loadNewPagesChoice } from '../../state/pages/pages';
import { selection } from '../../state/selection';
import { clearSessionChoices } from '../../state/storage/sessionChoices';
import { toolSettings } from '../../state/tools';
import { textStyles } from '../../state/typing/textStyles';
import { placedGuides } from '../../state/viewer/viewAids';
import type { AppWindow } from '../../window/appWindow';
import { addFiles } from '../files/incoming/addFiles';
import { askDeletePages, copySelectionTo, duplicateSelection, moveSelectionTo, positionsOf } from './arrangePages';
import { createDocument, insertBlankPages } from './blankPages';
import { replacePages } from './replacePages';

async function play(objects?: Record<string, string>) {
  const played = playDocuments();
  await played.open('/a.pdf', handmade('A B C D E', objects));
  const saved = async () =>
    pdfReaders((await played.app.doc.build()).bytes)
      .pages()
      .join('');
  return { ...played, saved, selected: () => positionsOf(played.app, played.app.get(selection).pages) };
}

const other = [{ name: 'x.pdf', bytes: handmade('X Y Z') }];

test('who copies the page of a form learns that both have the same answers', async () => {
  const { app, select, said } = await play({
    B: '/Annots[@nom]',
    nom: widget('/FT/Tx/T(nom)'),
    catalog: '/AcroForm<</Fields[@nom]>>',
  });
  await readForms(app);
  select(0);
  duplicateSelection(app);
  expect(said()).toBe('1 page(s) dupliquée(s).');
  select(2);
  duplicateSelection(app);
  expect(said()).toContain('partagent leurs réponses');
});

test.each<[string, (app: AppWindow) => unknown, string, number[]]>([
  ['duplicated', duplicateSelection, 'ABCDBDE', [4, 5]],
  ['copied', app => copySelectionTo(app, 0), 'BDABCDE', [0, 1]],
  ['moved', app => moveSelectionTo(app, 5), 'ACEBD', [3, 4]],
  ['followed by a file', app => addFiles(app, other), 'ABCDXYZE', [4, 5, 6]],
  ['replaced', app => replacePages(app, other, undefined, '3,1'), 'AZXCE', [1, 2]],
])('the second and fourth page are %s, in one step', async (_, act, pages, chosen) => {
  const { app, select, saved, selected, state } = await play();
  select(1, 3);
  await act(app);
  expect([await saved(), selected()]).toEqual([pages, chosen]);
  app.doc.undo();
  expect(state().dirty).toBe(false);
});

test('a document whose only page is replaced stays itself, and keeps nothing of a wrong page', async () => {
  const { app, open, select, state } = await play();
  const withFile = (page: string, file: string) =>
    handmade(page, {
      catalog: `/Outlines @outlines/Names<</EmbeddedFiles<</Names[(${file})@file]>>>>`,
      file: `<</Type/Filespec/F(${file})/EF<</F @data>>>>`,
      data: '<</Type/EmbeddedFile>> stream data',
      ...outline([`/Title(${page})/Dest[@${page}/Fit]`]),
    });
  await open('/a.pdf', withFile('A', 'own.txt'));
  for (const page of ['X', 'Y']) {
    select(0);
    await replacePages(app, [{ name: 'x.pdf', bytes: withFile(page, `${page}.txt`) }]);
  }
  expect((await loadBookmarks(app)).map(({ title, pageId }) => [title, pageId])).toEqual([['A', state().pages[0]?.id]]);
  const carried = async (pages?: Pages) => {
    const has = pdfReaders((await app.doc.build(pages)).bytes).carries();
    return [has.bookmarks, has.attachments.map(line => line.split(' ')[0])];
  };
  expect(await carried()).toEqual([['A → [p1 /Fit]'], ['u:Y.txt', 'u:own.txt']]);
  expect(await carried(state().pages.slice(0, 1))).toEqual([['A → [p1 /Fit]'], []]);
});

test('added files bring their bookmarks, also into a document with bookmarks of its own', async () => {
  const { app, select } = await play();
  const file = (page: string) => ({
    name: `${page}.pdf`,
    bytes: handmade(page, { catalog: '/Outlines @outlines', ...outline([`/Title(${page})/Dest[@${page}/Fit]`]) }),
  });
  const titles = async () => (await loadBookmarks(app)).map(({ title }) => title);
  await addFiles(app, [file('X')]);
  const known = await loadBookmarks(app);
  app.doc.updateExtras(extras => ({ ...extras, outline: [...known, ...known] }));
  select(0);
  await addFiles(app, [file('Y'), file('Z')]);
  expect(await titles()).toEqual(['X', 'X', 'Y', 'Z']);
  app.doc.undo();
  expect(await titles()).toEqual(['X', 'X']);
});

test('who replaces a page on which zones were marked for redaction learns that the new one has none', async () => {
  const { app, select, said } = await play();
  app.doc.update(pages => pages.map((page, index) => (index ? page : { ...page, redactions: [[0, 0, 40, 40]] })));
  select(0);
  await replacePages(app, other, undefined, '1');
  expect(said()).toContain('1 zone(s) à caviarder ne sont plus marquées');
});

test('a range that the file does not have removes nothing, and keeps no file open', async () => {
  const { app, select, state, said } = await play();
  select(0);
  await replacePages(app, other, undefined, '9');
  expect([said(), state().dirty]).toEqual(['Erreur (remplacement) : Étendue incompréhensible pour « x.pdf ».', false]);
  expect(app.doc.sources()).toHaveLength(1);
});

test('pages are moved and deleted during a save', async () => {
  const { app, select, saved } = await play();
  void app.run('enregistrement', () => new Promise(() => {}), { isQuick: true });
  select(0);
  moveSelectionTo(app, 5);
  select(0);
  app.command('delete');
  await answer('Supprimer', 'Supprimer');
  expect(await saved()).toBe('CDEA');
});

test('deleting asks until the user has had enough, and leaves one page at least', async () => {
  onTestFinished(clearSessionChoices);
  const { app, select, saved, said } = await play();
  select(1, 3);
  app.command('delete');
  await answer('ces 2 pages (2, 4)', 'Annuler');
  app.command('delete');
  await new Promise(setImmediate);
  document.querySelector<HTMLElement>('[role=dialog] input')?.click();
  await answer('Supprimer 2 pages ?', 'Supprimer');
  select(2);
  app.command('delete');
  expect([said(), await saved()]).toEqual(['Page 3 supprimée (Ctrl+Z pour annuler).', 'AC']);
  select(0, 1);
  app.command('delete');
  expect(said()).toContain('un document garde au moins une page');
});

test('what is done on the thumbnails is refused where the author forbids assembly', async () => {
  const { app, select, state } = await play();
  select(1);
  restrict(app, { assembling: false });
  copySelectionTo(app, 0);
  moveSelectionTo(app, 0);
  askDeletePages(app, app.get(selection).pages);
  await new Promise(setImmediate);
  expect([state().dirty, document.querySelector('[role=dialog]')]).toEqual([false, null]);
});

test('blank pages take the size of their neighbour as its file turns it', async () => {
  const { app, select, selected, state } = await play({ B: '/Rotate 90' });
  select(1);
  app.command('rotateRight');
  await insertBlankPages(app, { ...loadNewPagesChoice(), count: 2 });
  expect([selected(), state().sources[1]?.sizes[1]]).toMatchObject([[2, 3], { width: 200, height: 300 }]);
});

test('a new document has its margins as guides and is ready for its text, and opens beside one that is shown', async () => {
  const { app, state, said, elsewhere } = playDocuments();
  const choice = { ...loadNewPagesChoice(), orientation: 'landscape', family: 'times', size: 14, write: true } as const;
  await createDocument(app, choice);
  await vi.waitFor(() => expect(app.get(toolSettings).tool).toBe('addText'));
  expect(app.get(textStyles).next).toMatchObject({ family: 'times', size: 14 });
  expect([said(), state().dirty, state().file?.location]).toEqual(['Nouveau document.', false, undefined]);
  expect(app.get(placedGuides).guides.map(({ axis, pos }) => axis + Math.round(pos))).toEqual([
    'h57',
    'h539',
    'v57',
    'v785',
  ]);
  await createDocument(app, choice);
  expect(elsewhere).toEqual(['Sans titre.pdf']);
});
