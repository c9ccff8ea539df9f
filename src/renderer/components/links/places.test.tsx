import { expect, test, vi } from 'vitest';
import { type } from '../../../../test/answer';
import { draw } from '../../../../test/draw';
import { handmade, link, outline } from '../../../../test/fixtures/handmade';
import { playDocuments } from '../../../../test/playDocuments';
import type { DocumentSource } from '../../pdf/opening/source';
import { readFileLinks } from '../../pdf/reading/fileLinks';
import { loadBookmarks } from '../../state/document/sourceLists';
import { bookmarksUi } from '../../state/links';
import { mainViewer, type ViewerHandle } from '../../state/viewer/viewer';
import { goToBookmark } from '../actions/followLinks';
import { addFiles } from '../files/incoming/addFiles';
import DestinationsPanel from './DestinationsPanel';
import BookmarkPropertiesHost from './dialog/BookmarkPropertiesHost';
import { linksOnPage } from './editing/editLinks';

const manual = (page: string) =>
  handmade(page, {
    catalog: `/Outlines @outlines/Names<</Dests<</Names[(section.1)[@${page}/XYZ 0 90 null]]>>>>`,
    ...outline([`/Title(${page})/Dest(section.1)`]),
    [page]: '/Annots[@own]',
    own: link('/OPdfLink(l1)/Dest(section.1)'),
  });

/** Two joined manuals; the second page is shown. */
async function play() {
  const played = playDocuments([]);
  const showPage = vi.fn();
  const handle = { showPage, viewSpot: () => ({ index: 1, point: [0, 180.4] }) } as unknown as ViewerHandle;
  played.app.set(mainViewer, { handle });
  await played.open('/a.pdf', manual('A'));
  await addFiles(played.app, [{ name: 'b.pdf', bytes: manual('B') }]);
  async function pagesOfBookmarks() {
    showPage.mockClear();
    for (const bookmark of await loadBookmarks(played.app)) await goToBookmark(played.app, bookmark);
    return showPage.mock.calls.map(([index]) => index);
  }
  return { ...played, showPage, pagesOfBookmarks };
}

test('places are added, named and removed by the keys; bookmarks keep their own pages', async () => {
  const { app, state, pagesOfBookmarks, showPage } = await play();
  const host = draw(app, <DestinationsPanel />);
  const rows = () => Array.from(host.querySelectorAll('[role=option]'), row => row.textContent);
  async function press(key: string) {
    const target = host.querySelector('input') ?? host.querySelector('[role=listbox]');
    target?.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true }));
    await new Promise(setImmediate);
  }
  async function rename(name: string) {
    await press('F2');
    await type(host.querySelector('input') as HTMLInputElement, name);
    await press('Enter');
  }
  await vi.waitFor(() => expect(rows()).toEqual(['section.1p. 1']));

  host.querySelector<HTMLButtonElement>('[role=toolbar] button')?.click();
  await vi.waitFor(() => expect(host.querySelector('input')?.value).toBe('Page 2'));
  await press('Escape');
  expect(rows()).toEqual(['Page 2p. 2', 'section.1p. 1']);
  expect(state().extras.destinations?.[1]?.view).toEqual(['XYZ', 0, 180, null]);
  expect(await pagesOfBookmarks()).toEqual([0, 1]);

  await rename(' x');
  expect(host.querySelector('[role=alert]')?.textContent).toContain('Nom refusé');
  await rename('section.1');
  expect(host.querySelector('[role=alert]')?.textContent).toContain('« section.1 » est déjà pris');
  await rename('Annexe');
  expect([rows(), host.querySelector('[role=alert]')]).toEqual([['Annexep. 2', 'section.1p. 1'], null]);
  showPage.mockClear();
  await press('Enter');
  expect(showPage.mock.calls).toEqual([[1, [0, 180]]]);
  await press('Delete');
  expect(rows()).toEqual(['section.1p. 1']);
});

test('a place is renamed in one step of undo with the bookmarks that led to it', async () => {
  const { app, state, pagesOfBookmarks } = await play();
  const tree = await loadBookmarks(app);
  app.doc.updateExtras(extras => ({ ...extras, outline: tree }));
  const host = draw(app, <DestinationsPanel />);
  await vi.waitFor(() => expect(host.querySelectorAll('[role=option]')).toHaveLength(1));
  const list = host.querySelector('[role=listbox]') as HTMLElement;
  for (const key of ['End', 'F2']) {
    list.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true }));
    await new Promise(setImmediate);
  }
  const field = host.querySelector('input') as HTMLInputElement;
  await type(field, 'Début');
  field.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true, cancelable: true }));
  const names = () => state().extras.outline?.map(({ action }) => action?.kind === 'dest' && action.name);
  expect(names()).toEqual(['Début', 'section.1']);
  expect(await pagesOfBookmarks()).toEqual([0, 1]);
  app.doc.undo();
  expect([names(), state().extras.destinations]).toEqual([['section.1', 'section.1'], undefined]);
});

test('a bookmark that is made bold stays where it led; one that is aimed at the page shown goes there at once', async () => {
  const { app, state, pagesOfBookmarks } = await play();
  const [first, second] = await loadBookmarks(app);
  const host = draw(app, <BookmarkPropertiesHost />);
  const pressButton = (name: string) =>
    Array.from(host.querySelectorAll('button'))
      .find(button => button.textContent === name)
      ?.click();
  app.set(bookmarksUi, { propertiesId: second?.id });
  await vi.waitFor(() => expect(host.textContent).toContain('actuellement : Page 2'));
  host.querySelector<HTMLInputElement>('input[type=checkbox]')?.click();
  await new Promise(setImmediate);
  pressButton('OK');
  await vi.waitFor(() => expect(host.textContent).toBe(''));
  expect(state().extras.outline?.[1]).toEqual({ ...second, bold: true });

  app.set(bookmarksUi, { propertiesId: first?.id });
  await vi.waitFor(() => expect(host.textContent).toContain('actuellement : Page 1'));
  Array.from(host.querySelectorAll('label'))
    .find(label => label.textContent?.startsWith('Une page du document'))
    ?.click();
  await vi.waitFor(() => expect(host.textContent).toContain('Viser la page affichée'));
  pressButton('Viser la page affichée');
  await vi.waitFor(() => expect(host.textContent).toContain('actuellement : Page 2'));
  pressButton('Annuler');
  expect(await pagesOfBookmarks()).toEqual([1, 1]);
});

test('in joined files, the links that we once wrote keep their own pages when they are edited', async () => {
  const { app, state } = await play();
  const ids = state().pages.map(({ id }) => id);
  for (const { sourceId, pageIndex } of state().pages)
    await readFileLinks(app.doc.source(sourceId) as DocumentSource, pageIndex);
  const targets = ids.map(id => linksOnPage(app, id)[0]?.target);
  expect(targets).toEqual([
    { kind: 'dest', name: 'section.1' },
    { kind: 'page', pageId: ids[1], top: 90 },
  ]);
});
