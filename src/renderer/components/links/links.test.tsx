import { expect, test, vi } from 'vitest';
import { answer, type } from '../../../../test/answer';
import { draw } from '../../../../test/draw';
import { handmade, link, outline } from '../../../../test/fixtures/handmade';
import { richPdf } from '../../../../test/fixtures/richPdf';
import { pdfReaders } from '../../../../test/pdfReaders';
import { playDocuments } from '../../../../test/playDocuments';
import type { Bookmark } from '../../../core/document/bookmarks';
import type { PageRef } from '../../../core/document/pageRef';
import type { DocumentSource } from '../../pdf/opening/source';
import { pageLinks } from '../../pdf/reading/pageLinks';
import { loadBookmarks, usePageNumbering } from '../../state/document/sourceLists';
import { mainViewer, type ViewerHandle, viewPosition } from '../../state/viewer/viewer';
import { goToBookmark, openAttachment, openLinkedFile } from '../actions/followLinks';
import { addFiles } from '../files/incoming/addFiles';
import { BookmarksPanel } from './BookmarksPanel';
import { chainedTargets } from './chainedTargets';
import LinkLayer from './LinkLayer';
import { bookmarkFromSelection } from './newBookmarks';

/**
 * `vi.mock` is moved above the imports, so the object that it returns must be made by `vi.hoisted`
 * to exist by then. Tests write to this same object to change the platform.
 */
const system = vi.hoisted(() => ({ onWindows: true }));
vi.mock('../../platform/onWindows', () => system);

/**
 * A string is one bookmark; an array holds a bookmark and then the array of its children.
 */
const withBookmarks = (pages: string, ...items: Parameters<typeof outline>[0]) =>
  handmade(pages, { catalog: '/Outlines @outlines', ...outline(items) });

/**
 * The handle has just the members that these tests reach, hence the cast. It must be set before
 * the file opens if opening is to find a viewer.
 */
async function play(bytes: Uint8Array, members?: Parameters<typeof playDocuments>[1]) {
  const played = playDocuments([], members);
  const showPage = vi.fn();
  const handle = {
    showPage,
    showTarget() {},
    // The view is always on the first page, which is why a new bookmark is called “Page 1” further
    // down.
    viewSpot: () => ({ index: 0, point: [0, 180] }),
  } as unknown as ViewerHandle;
  played.app.set(mainViewer, { handle });
  await played.open('/actes/a.pdf', bytes);
  return { ...played, showPage };
}

// Each row has the entries of a link and what is read from them; undefined means that no link is
// given at all. Pages count from zero in the file, so `/D[2/Fit]` becomes page 3. Backslashes are
// escaped for TypeScript and again for the PDF string: eight here are two in the path.
test.each<[string, object | undefined]>([
  ['/Dest[@B/XYZ 5 60 null]', { target: { pageIndex: 1, point: [5, 60] } }],
  ['/Dest(fin)', { target: { pageIndex: 1, point: null }, place: 'fin' }],
  ['/Dest(jamais)', { place: 'jamais' }],
  ['/A<</S/URI/URI(https://a.fr/b)>>', { url: 'https://a.fr/b' }],
  ['/A<</S/URI/URI(javascript:alert\\(1\\))>>', undefined],
  ['/A<</S/URI/URI(data:text/html,a.pdf)>>', undefined],
  ['/A<</S/URI/URI(ftp://a.fr/b.pdf)>>', undefined],
  ['/A<</S/Launch/F(setup.exe)>>', undefined],
  ['/A<</S/Launch/F(file:///C:/mes%20actes/a.docx)>>', { file: 'C:/mes actes/a.docx' }],
  ['/A<</S/GoToR/F(annexe.pdf)/D[2/Fit]>>', { file: 'annexe.pdf', page: 3 }],
  ['/A<</S/GoToR/F(annexe.pdf)/D(budget)>>', { file: 'annexe.pdf', dest: 'budget' }],
  ['/A<</S/Named/N/NextPage>>', { command: 'NextPage' }],
  ['/A<</S/GoToR/F(//serveur/actes/a.pdf)>>', { file: '//serveur/actes/a.pdf' }],
  ['/A<</S/GoToR/F(\\\\\\\\serveur\\\\actes\\\\a.pdf)>>', { file: '\\\\serveur\\actes\\a.pdf' }],
  ['/A<</S/URI/URI(file://serveur/actes/a.pdf)>>', { file: '//serveur/actes/a.pdf' }],
  ['/A<</S/JavaScript/JS(x)/Next<</S/Hide/T(a)/Next<</S/ResetForm>>>>>>', { actions: ['showHide', 'reset'] }],
])('the link %s', async (entries, aim) => {
  // Only `fin` is a named destination, on the second page. `jamais` is not, so its link keeps the
  // name in `place` but has no target.
  const catalog = '/Names<</Dests<</Names[(fin)[@B/Fit]]>>>>';
  const { state } = await play(handmade('A B', { catalog, link: link(entries), A: '/Annots[@link]' }));
  const links = await pageLinks(state().sources[0] as DocumentSource, 0);
  expect(links.map(({ id, rect, ...found }) => found)).toEqual(aim ? [aim] : []);
});

test('what a link does after its first action is read from the file, however it is chained', async () => {
  // `/Next` may hold one action or an array of them; this chain has both forms, and they come out
  // as one flat list in the order of the file.
  const next = '/Next<</S/JavaScript/JS(x)/Next[<</S/GoTo/D[@B/Fit]>><</S/Named/N/Print>>]>>';
  const file = handmade('A B', { link: link(`/A<</S/URI/URI(https://a.fr)${next}>>`), A: '/Annots[@link]' });
  const { app, state } = await play(file);
  const source = state().sources[0] as DocumentSource;
  const [{ id } = { id: '' }] = await pageLinks(source, 0);
  // The first action, the web address, is not in the list. The script stays as `other` with its
  // rank, so that it keeps its place in the chain.
  expect(await chainedTargets(app, source, id)).toEqual([
    { kind: 'other', type: 'JavaScript', rank: 0 },
    { kind: 'page', pageId: state().pages[1]?.id, zoom: 'fit' },
    { kind: 'command', command: 'Print' },
  ]);
});

test('a linked PDF opens at its destination, another document after a question, a program never', async () => {
  const handed = vi.fn(async () => {});
  const { app, files, state, said } = await play(handmade('A'), { openLinkedFile: handed });
  await openLinkedFile(app, 'a.bat');
  expect(said()).toContain('il n’est pas suivi');
  // The question has to be answered while the opening waits for it; awaiting the opening first
  // would never end.
  await Promise.all([openLinkedFile(app, 'a.docx'), answer('/actes/a.docx', 'Ouvrir')]);
  // The name is resolved against the folder of `/actes/a.pdf`. A single call also shows that
  // `a.bat` was not handed over.
  expect(handed.mock.calls).toEqual([['/actes/a.docx', []]]);

  files.set('/b.pdf', richPdf('B', { catalog: '/Dests<</fin[@B2/Fit]>>' }));
  await openLinkedFile(app, '../b.pdf', undefined, 'fin', 'same');
  expect([state().file?.location, app.get(viewPosition).current]).toEqual(['/b.pdf', 1]);
  // The document is now `/b.pdf`, so the same folder is searched without `../`.
  await openLinkedFile(app, 'b.pdf', undefined, 'absente', 'same');
  expect(said()).toBe('Destination « absente » introuvable dans b.pdf : ouvert à la première page.');
  await openAttachment(app, 'rien.pdf');
  expect(said()).toContain('introuvable dans ce document');
});

test('of two attachments of one name, a link opens the one that it means', async () => {
  const given: string[] = [];
  const catalog = '/Names<</EmbeddedFiles<</Names[(a)@one(b)@two]>>>>';
  const objects = {
    one: '<</UF(Annexe.txt)/EF<</F @first>>>>',
    two: '<</UF(Annexe.txt)/EF<</F @second>>>>',
    first: '<<>> stream un',
    second: '<<>> stream deux',
    link: link('/A<</S/GoToE/T<</R/C/N(b)>>>>'),
  };
  const { app, state } = await play(handmade('A', { catalog, A: '/Annots[@link]', ...objects }), {
    openAttachment: async (_name, bytes) => void given.push(new TextDecoder().decode(bytes)),
  });
  const [page, source] = [state().pages[0] as PageRef, state().sources[0] as DocumentSource];
  const host = draw(app, <LinkLayer page={page} source={source} scale={1} />);
  // Links appear once the file has been read, so the element is waited for.
  (await vi.waitUntil(() => host.querySelector<HTMLElement>('[title*=Annexe]'))).click();
  await answer('« Annexe.txt »', 'Ouvrir');
  await vi.waitFor(() => expect(given).toEqual(['deux']));
});

test('no other server hears of a click before the user agrees, however the click leads there', async () => {
  const elsewhere = '\\\\ailleurs\\x\\a.pdf';
  // The first step stays in the document and only the second leads to the other server, so looking
  // at the first action alone would miss it. The link and the bookmark share this chain.
  const jump = '/A<</S/GoTo/D[@B/Fit]/Next<</S/GoToR/F(\\\\\\\\ailleurs\\\\x\\\\a.pdf)>>>>';
  const objects = { catalog: '/Outlines @outlines', ...outline([`/Title(a)${jump}`]), link: link(jump) };
  const { app, core, files, open, state, said } = await play(handmade('A'));
  await open('\\\\bureau\\actes\\a.pdf', handmade('A B', { ...objects, A: '/Annots[@link]' }));
  files.set(elsewhere, handmade('A')).set('\\\\BUREAU\\b.pdf', handmade('A'));
  const heard: string[] = [];
  // Each function of the core is wrapped before the links are drawn, so that reading or showing
  // them would be noticed too. The search is for the server name alone, because JSON doubles the
  // backslashes of a path.
  for (const [name, ask] of Object.entries(core)) {
    const listen = (...values: unknown[]) => {
      if (JSON.stringify(values).includes('ailleurs')) heard.push(name);
      return Reflect.apply(ask, core, values);
    };
    Object.assign(core, { [name]: listen });
  }

  const [page, source] = [state().pages[0] as PageRef, state().sources[0] as DocumentSource];
  const host = draw(app, <LinkLayer page={page} source={source} scale={1} />);
  const shown = await vi.waitUntil(() => host.querySelector<HTMLElement>('[title*=ailleurs]'));
  expect(shown.title).toBe(`Aller à la page 2, puis Ouvrir ${elsewhere}`);
  shown.click();
  await answer(`du serveur « ailleurs » :\n\n${elsewhere}`, 'Annuler');
  const [bookmark] = await loadBookmarks(app);
  // Here the question is still open when the call returns, unlike with `openLinkedFile` below,
  // which must run together with its answer.
  await goToBookmark(app, bookmark as Bookmark);
  await answer(elsewhere, 'Annuler');
  await Promise.all([openLinkedFile(app, '//ailleurs/x/a.docx'), answer('\\\\ailleurs\\x\\a.docx', 'Annuler')]);
  expect(heard).toEqual([]);

  // The document itself lies on `bureau`, so no question is answered here; the server name matches
  // whatever its case.
  await openLinkedFile(app, '//BUREAU/b.pdf', undefined, 'absente');
  expect(said()).toContain('introuvable dans b.pdf');
  await Promise.all([openLinkedFile(app, elsewhere), answer(elsewhere, 'Ouvrir')]);
  expect(heard).toContain('readFiles');
  // The user has agreed to this server just above, so another file on it is looked for without a
  // new question.
  await openLinkedFile(app, '//ailleurs/x/b.pdf');
  expect(said()).toBe('Fichier introuvable : \\\\ailleurs\\x\\b.pdf');

  // Elsewhere it is a folder of this computer.
  system.onWindows = false;
  // Nobody agreed to `tiers`, yet the search goes ahead at once. `onWindows` stays false for the
  // tests that follow.
  await openLinkedFile(app, '//tiers/x/b.pdf');
  expect(said()).toBe('Fichier introuvable : \\\\tiers\\x\\b.pdf');
});

test('a bookmark added just after a file keeps the bookmarks of that file', async () => {
  const { app } = await play(withBookmarks('A', '/Title(Un)/Dest[@A/Fit]'));
  await addFiles(app, [{ name: 'b.pdf', bytes: withBookmarks('B', '/Title(Deux)/Dest[@B/Fit]') }]);
  await bookmarkFromSelection(app);
  // The bookmarks are read back from the built file by qpdf, so this checks what is saved and not
  // just the state.
  const saved = JSON.parse(pdfReaders((await app.doc.build()).bytes).qpdf('--json', '--json-key=outlines'));
  expect(saved.outlines.map(({ title }: { title: string }) => title)).toEqual(['Un', 'Deux', 'Page 1']);
});

test('a new bookmark is named at once, before those of the file have been read, and it alone is marked', async () => {
  const { app } = await play(withBookmarks('A', '/Title(Un)/Dest[@A/Fit]', '/Title(Deux)/Dest[@A/Fit]'));
  const host = draw(app, <BookmarksPanel />);
  const marked = () => Array.from(host.querySelectorAll('[aria-current]'), row => row.textContent);
  // Not awaited, so that the field can be checked while the bookmarks of the file are still being
  // read.
  const adding = bookmarkFromSelection(app);
  await Promise.resolve();
  const field = host.querySelector('input') as HTMLInputElement;
  expect([document.activeElement, host.querySelectorAll('[role=treeitem]').length]).toEqual([field, 1]);
  await type(field, 'Tr');
  await adding;
  // “Tr” is missing from the text because it is the value of a field, which `textContent` leaves
  // out.
  await vi.waitFor(() => expect(host.textContent).toBe('SignetsOptionsUnDeux'));
  // It must be the very same element: a new one would lose the focus and what was typed.
  expect([host.querySelector('input'), field.value]).toEqual([field, 'Tr']);
  await type(field, 'Trois');
  field.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true, cancelable: true }));
  await vi.waitFor(() => expect(marked()).toEqual(['Trois']));
});

const Numbers = () => usePageNumbering().texts?.join();

test('pages keep the numbers of their file when they move', async () => {
  const { app, reverse } = await play(richPdf());
  const host = draw(app, <Numbers />);
  await vi.waitFor(() => expect(host.textContent).toBe('i,A-7'));
  reverse();
  await vi.waitFor(() => expect(host.textContent).toBe('A-7,i'));
});

test('a bookmark of a part of a page shows just that part', async () => {
  const { app, showPage } = await play(
    withBookmarks('A B', '/Title(b)/Dest[@B/FitR 90 80 10 20]', '/Title(c)/Dest[@B/FitR]'),
  );
  const zoomToRect = vi.fn();
  // The handle of `play` has no `zoomToRect`, so it is replaced before the bookmarks are followed.
  app.set(mainViewer, { handle: { showPage, zoomToRect } as unknown as ViewerHandle });
  for (const bookmark of await loadBookmarks(app)) await goToBookmark(app, bookmark);
  // The corners 90 80 10 20 come out in rising order as 10, 20, 90, 80. `/FitR` without numbers
  // shows its page and does not zoom.
  expect([showPage.mock.calls.length, zoomToRect.mock.calls]).toEqual([2, [[1, [10, 20, 90, 80]]]]);
});

test('the panel follows, renames, moves and removes bookmarks by the keys', async () => {
  const tree = withBookmarks('A B', ['/Title(a)/Dest[@A/Fit]', ['/Title(b)/Dest[@B/FitH 70]']], '/Title(c)');
  const { app, showPage, state, said, select } = await play(tree);
  const host = draw(app, <BookmarksPanel />);
  const shown = () =>
    Array.from(host.querySelectorAll('[role=treeitem]'), row => {
      // A row of level 2 gets one dash, and brackets mark the selected one: `[-b]` is the selected
      // child.
      const line = '-'.repeat(Number(row.getAttribute('aria-level')) - 1) + row.textContent;
      return row.getAttribute('aria-selected') === 'true' ? `[${line}]` : line;
    }).join(' ');
  async function press(...keys: string[]) {
    for (const key of keys) {
      // While a bookmark is being named the keys go to its field, else to the tree.
      const target = host.querySelector('input') ?? host.querySelector('[role=tree]');
      const init = { key: key.replace('Alt+', ''), altKey: key.startsWith('Alt+'), bubbles: true, cancelable: true };
      // `dispatchEvent` gives false when a handler prevented the default, which is how a key shows
      // that it was taken.
      expect(target?.dispatchEvent(new KeyboardEvent('keydown', init)), `${key} is taken`).toBe(false);
      await new Promise(setImmediate);
    }
    return shown();
  }
  await vi.waitFor(() => expect(shown()).toBe('a -b c'));
  select(0);
  // `Delete` comes before any bookmark is selected and removes none.
  expect(await press('Delete', 'ArrowDown', 'ArrowRight', 'Enter')).toBe('a [-b] c');
  await press('ArrowDown', 'Enter');
  // Only `b` has led to a page, at height 70; `c` has no destination and gives the message.
  expect([showPage.mock.calls, said()]).toEqual([[[1, [0, 70]]], 'Ce signet ne mène à aucune page.']);

  // Neither a name left as it was nor moving the last bookmark down counts as a change.
  await press('F2', 'Enter', 'Alt+ArrowDown');
  expect(state().dirty).toBe(false);
  await press('F2');
  await type(host.querySelector('input') as HTMLInputElement, ' d ');
  // The spaces around the name are dropped, and the bookmark passes `a` together with its child.
  expect(await press('Enter', 'Alt+ArrowUp')).toBe('[d] a -b');
  // `End` reaches `b`; once it is removed, its parent `a` is selected.
  expect(await press('End', 'Delete')).toBe('d [a]');
});
