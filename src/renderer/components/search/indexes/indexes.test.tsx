/*
 * Plays the index dialogs, the stored list of indexes and the cleaning after a redaction in a
 * window whose files are held in a map. The first helper sets up that window with a queue of
 * answers for the file pickers; the second drives a drawn dialog by the names of its controls and
 * waits for its texts. The tests work with real index files, which are gzipped JSON, so they can
 * both plant old contents and read what was written back.
 */
import '../../../../../test/engineInNode';
import { gunzipSync, gzipSync, strFromU8, strToU8 } from 'fflate';
import { flushSync } from 'react-dom';
import { expect, test, vi } from 'vitest';
import { answer } from '../../../../../test/answer';
import { draw } from '../../../../../test/draw';
import { openFiles } from '../../../../../test/engineInNode';
import { handmade } from '../../../../../test/fixtures/handmade';
import { richPdf } from '../../../../../test/fixtures/richPdf';
import { indexFiles } from '../../../../../test/indexFiles';
import { playWindow } from '../../../../../test/playWindow';
import type { Desktop } from '../../../../bridge/contract';
import { documentState } from '../../../state/document/document';
import { noteRemoval, noteWritten } from '../../../state/redaction/redaction';
import { chosenIndexes } from '../../../state/search/folderSearch';
import {
  changeIndexList,
  changeRedactedFiles,
  loadIndexList,
  loadRedactedFiles,
} from '../../../state/search/indexList';
import type { Feature } from '../../../window/feature';
import EmbeddedIndexHost from './EmbeddedIndexHost';
import { textIndexFeature } from './feature';
import { IndexManagerDialog } from './IndexManagerDialog';
import { openIndex } from './knownIndexes';

// Paths are treated as on Windows whatever system runs the tests.
vi.mock('../../../platform/onWindows', () => ({ onWindows: true }));

const INDEX = '/partage/Archives.oxindex';

/**
 * Opens a window on files in memory. The members given last replace the defaults.
 */
function play(members: Partial<Desktop> = {}, features: readonly Feature[] = []) {
  // One queue serves both pickers, in the order in which they open. Once it is empty they answer
  // null, as if the user had cancelled.
  const picks: string[] = [];
  const played = playWindow(features, {
    ...indexFiles(() => played),
    textIndexPick: async () => picks.shift() ?? null,
    pickFolder: async () => picks.shift() ?? null,
    // Lists the map's files under a folder. The slash after its name matters: /notes takes in
    // /notes/a.pdf but not /notes2/a.pdf.
    textIndexList: async folder => ({
      files: Array.from(played.files, ([location, { length }]) => ({ location, size: length, mtime: 1 })).filter(
        ({ location }) => location.startsWith(`${folder}/`),
      ),
      unlisted: [],
    }),
    ...members,
  });
  return { ...played, picks };
}

function show(dialog: HTMLElement) {
  // Queried afresh at each try, since drawing may replace the controls.
  const controls = () => [...dialog.querySelectorAll<HTMLElement>('button, input, textarea')];
  // Waits for a control whose name begins with the given text, taken from its aria-label, else its
  // label, else its own text. A beginning is enough because the list puts a count right after the
  // name, as in Archives1.
  const named = (name: string) =>
    vi.waitUntil(() =>
      controls().find(control =>
        (
          control.getAttribute('aria-label') ??
          control.closest('label')?.textContent ??
          control.textContent
        )?.startsWith(name),
      ),
    );
  return {
    async click(name: string) {
      const control = await named(name);
      // Has React draw the resulting state before the next step of the test.
      flushSync(() => control.click());
    },
    says: (text: string) => vi.waitUntil(() => dialog.textContent?.includes(text)),
  };
}

test('an index is made, filled and chosen for the search; forgotten, its file stays', async () => {
  const { app, files, picks } = play();
  files.set('/notes/a.pdf', richPdf());
  const { click, says } = show(draw(app, <IndexManagerDialog onClose={() => {}} />));
  // The name and the count of files, 0, stand side by side without a space.
  await says('Index du poste0');
  // The first answer is for the place of the new index, the second for the folder to be indexed.
  picks.push(INDEX, '/notes');
  await click('Nouvel index…');
  await says('Archives0');
  await click('Ajouter un dossier…');
  await says('/notes');
  await click('Mettre à jour');
  // The count went from 0 to 1, so the update has read the file.
  await says('Archives1');
  expect(app.get(chosenIndexes).indexes).toMatchObject({ names: ['Index du poste', 'Archives'], fileCount: 1 });
  const query = { mode: 'all', text: 'Dupont', options: {}, bookmarks: true, comments: true, criteria: [] } as const;
  expect((await app.get(chosenIndexes).indexes?.search(query))?.hits).toMatchObject([{ location: '/notes/a.pdf' }]);

  // The new index is the one shown since it was made, so it is the one that is dropped.
  await click('Retirer de la liste');
  // The empty location is that of the workstation's index.
  expect(loadIndexList()).toEqual([{ location: '', selected: true }]);
  expect(files.has(INDEX)).toBe(true);
});

test('an index no longer tells what was redacted once the document is saved', async () => {
  const { app, files } = play({}, [textIndexFeature]);
  const [name, location] = ['acte.pdf', '/notes/acte.pdf'];
  // The index still holds the text Dupont, while the file itself now says Suite.
  const indexed = { location, name, size: 1, mtime: 1, pages: ['Dupont'] };
  files.set(location, handmade('Suite'));
  const index = gzipSync(strToU8(JSON.stringify({ version: 1, folders: ['/notes'], files: { [location]: indexed } })));
  files.set(INDEX, index);
  changeIndexList(() => [{ location: INDEX, selected: true }]);
  // Unpacks the index as it stands on a disk; the parameter lets the second window's files be read
  // too.
  const told = (disk = { files }) => strFromU8(gunzipSync(disk.files.get(INDEX) as Uint8Array));

  await openFiles(app, handmade('Suite'));
  noteRemoval(app, { needsWholeSave: true });
  // Noting the removal is not enough to touch the index: the document has not been written yet.
  expect(told()).toContain('Dupont');
  noteWritten(app, { location, version: await app.platform.fileVersion(location) }, 0);
  // Whoever closes the program now has it done at the next start.
  const noted = loadRedactedFiles();
  // The file is on the stored list at once, before the index has been rewritten.
  expect(noted).toMatchObject([{ location }]);
  await vi.waitUntil(() => told().includes('Suite'));
  expect(told()).not.toContain('Dupont');
  // The list empties once the work is done.
  await vi.waitUntil(() => !loadRedactedFiles().length);

  // Puts the note back and opens a second window on the old index, as after a program that was
  // closed too early. No redaction is noted there, so the stored list alone has to bring the
  // cleaning about.
  changeRedactedFiles(() => noted);
  const next = play({}, [textIndexFeature]);
  next.files.set(INDEX, index);
  await vi.waitUntil(() => !loadRedactedFiles().length);
  expect(told(next)).not.toContain('Dupont');
});

test('a stranger’s index leads to no other server unless its user agrees', async () => {
  const { app, files, picks } = play();
  const location = '\\\\bureau\\x\\Lois.oxindex';
  const file = { location: '\\\\ailleurs\\x\\a.pdf', name: 'a.pdf', size: 1, mtime: 1, pages: ['loi'] };
  // Plants an index with these folders and files, then opens it as the user's pick.
  const open = async (folders: string[], entries: object) => {
    files.set(location, gzipSync(strToU8(JSON.stringify({ version: 1, title: 'Lois', folders, files: entries }))));
    picks.push(location);
    return openIndex(app);
  };
  // The other server is named once by a folder and once by a file entry without any folder; both
  // have to raise the question. Refusing gives null.
  for (const [folders, entries] of [
    [['\\\\Ailleurs\\x'], {}],
    [[], { a: file }],
  ] as const) {
    const opened = open([...folders], entries);
    await answer('ces serveurs :\n\nailleurs', 'Annuler');
    expect(await opened).toBe(null);
  }
  // The workstation's index alone: what was refused did not enter the list.
  expect(loadIndexList()).toHaveLength(1);

  const agreed = open(['\\\\ailleurs\\x'], {});
  await answer('ailleurs', 'Ouvrir');
  expect(await agreed).toBe(location);
  // A relative folder, a local drive and the index's own server, written in capitals, raise no
  // question. One would be left unanswered here.
  expect(await open(['.', 'C:\\lois', '\\\\BUREAU\\actes'], {})).toBe(location);
  changeIndexList(() => []);
});

test('an index that can’t be read is named as such, and stays in the list', async () => {
  // The list names an index for which the window has no file.
  changeIndexList(() => [{ location: INDEX, selected: true }]);
  const { app } = play();
  const { click, says } = show(draw(app, <IndexManagerDialog onClose={() => {}} />));
  // The question mark stands where the count would be.
  await says('Archives.oxindex?');
  await click('Archives.oxindex');
  await says('Index illisible ou introuvable à cet emplacement.');
});

test('the list begins with the index of the workstation, and has each file once', () => {
  const own = { location: '', selected: true };
  // On reading, 7 is dropped as it is no entry, c:\a as the same file as C:\A, and the empty
  // location as the workstation's, which comes first anyway. An entry that does not say whether it
  // is selected counts as selected, as /b shows.
  const stored = [
    { location: 'C:\\A', selected: false },
    7,
    { location: 'c:\\a' },
    { location: '' },
    { location: '/b' },
  ];
  const others = [
    { location: 'C:\\A', selected: false },
    { location: '/b', selected: true },
  ];
  const listIn = (text: string) => {
    localStorage.setItem('ostrel.index.liste', text);
    return loadIndexList();
  };
  expect(listIn(JSON.stringify(stored))).toEqual([own, ...others]);
  // The first text is not JSON and the second is not a list; both leave just the workstation's
  // index.
  for (const text of ['{', '{}']) expect(listIn(text)).toEqual([own]);
  localStorage.clear();
  expect(loadIndexList()).toEqual([own]);
});

test('a document gets an index of its own, which tells when the pages have changed', async () => {
  const { app } = play();
  await openFiles(app, richPdf());
  const { click, says } = show(draw(app, <EmbeddedIndexHost />));
  await says('Ce document n’a pas d’index incorporé.');
  await click('Créer');
  await says('2 page(s) indexée(s).');
  // The ids are in the order of the pages, and the content holds the text of both pages and the
  // fields with their values.
  expect(app.get(documentState).extras.embeddedIndex).toMatchObject({
    pageIds: app.get(documentState).pages.map(({ id }) => id),
    content: { pages: ['A1', 'A2'], fields: ['doc.p1.nom : Dupont', 'doc.p2.secret : secret answer'] },
  });
  // Takes away the first page: the index still names two ids and the document has one, so the hint
  // must appear.
  flushSync(() => app.doc.update(pages => pages.slice(1)));
  await says('Les pages du document ont changé depuis');
  await click('Supprimer');
  await says('Ce document n’a pas d’index incorporé.');
});
