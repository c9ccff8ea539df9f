import { expect, test } from 'vitest';
import { playWindow } from '../../../../test/playWindow';
import type { DocumentElsewhere } from '../../../bridge/documents';
import { DEFAULT_HEADER_FOOTER, EMPTY_BAND } from '../../../core/decorations/headerFooter';
import { ALL_PERMISSIONS } from '../../../core/pdf/encryption/permissions';
import type { BatchFileStatus } from '../../pdf/batch/runBatch';
import {
  askedAnew,
  batchChoices,
  batchFiles,
  batchRefusal,
  batchRun,
  beginBatch,
  changeSettings,
  removeDone,
} from './batch';
import { batchWarnings } from './batchWarnings';
import { withCheck, withFiles, withRange } from './fileList';

const files = (...paths: string[]) => paths.map(location => ({ name: location.replace(/.*\//, ''), location }));

function play(existing: Record<string, string[]> = {}, gone: string[] = [], open: DocumentElsewhere[] = []) {
  const { app } = playWindow([], {
    openDocuments: async () => open,
    missingFiles: async paths => paths.map(path => gone.includes(path)),
    inspectTargets: async (folder, names) => ({
      existing: names.filter(name => existing[folder]?.includes(name)),
      free: null,
    }),
  });
  beginBatch(app);
  const add = (...paths: string[]) => app.set(batchFiles, withFiles(app.get(batchFiles), files(...paths)));
  return { app, add, refusal: () => app.get(batchRefusal) };
}

test('what is missing for a run is said, one thing after the other', () => {
  const { app, add, refusal } = play();
  const said = [refusal()];
  add('/a.pdf');
  said.push(refusal());
  changeSettings(app, { grayscale: true });
  said.push(refusal());
  changeSettings(app, { sameFolder: true });
  said.push(refusal());
  app.set(batchFiles, withRange(app.get(batchFiles), '/a.pdf', { pages: 'abc', except: '' }));
  said.push(refusal());
  expect(said).toEqual([
    'Ajoutez des fichiers.',
    'Choisissez au moins une opération.',
    'Choisissez le dossier de destination.',
    '',
    '« a.pdf » : pages incompréhensibles.',
  ]);
});

test.each<[string, (window: ReturnType<typeof play>) => void]>([
  ['a file that is no PDF', ({ add }) => add('/b.docx')],
  [
    'some of the pages',
    ({ app }) => app.set(batchFiles, withRange(app.get(batchFiles), '/a.pdf', { pages: '2', except: '' })),
  ],
  ['speed on the Web', ({ app }) => changeSettings(app, { web: true })],
  ['a creation profile', ({ app }) => changeSettings(app, { profileId: 'archive' })],
])('%s is enough to do', (_, choose) => {
  const window = play();
  window.add('/a.pdf');
  changeSettings(window.app, { folder: '/out' });
  choose(window);
  expect(window.refusal()).toBe('');
});

test.each([
  [{ folder: '/in' }, ['les nouveaux seront numérotés (a.pdf, b.pdf)']],
  // The files of the list stay in any case.
  [{ folder: '/in', overwrite: true }, ['ils seront remplacés (b.pdf)', 'les nouveaux seront numérotés (a.pdf)']],
  [{ sameFolder: true, overwrite: true }, ['les nouveaux seront numérotés (a.pdf)']],
  [{ sameFolder: true }, []],
  [{ folder: '/in', combine: true }, []],
  [{ folder: '/in', mail: true }, []],
])('what is there already: %j', async (settings, expected) => {
  const { app, add } = play({ '/in': ['a.pdf', 'b.pdf'] }, ['/elsewhere/c.pdf']);
  add('/in/a.pdf', '/elsewhere/b.pdf', '/elsewhere/c.pdf');
  changeSettings(app, settings);
  const [missing, ...existing] = await batchWarnings(app);
  expect(missing).toContain('1 fichier(s) introuvable(s) ou illisible(s) : c.pdf');
  expect(
    existing.map(text =>
      text.replace(/^.*\((.*)\) : (ils seront remplacés|les nouveaux seront numérotés).*$/, '$2 ($1)'),
    ),
  ).toEqual(expected);
});

test('a file with unsaved changes in some tab is worked on as it was saved, which is said', async () => {
  const open = ['/a.pdf', '/b.pdf', '/c.pdf'].map(location => ({
    title: location.slice(1),
    location,
    dirty: location !== '/b.pdf',
  }));
  const { app, add } = play({}, [], open);
  add('/a.pdf', '/b.pdf');
  expect(await batchWarnings(app)).toEqual([
    'Modifications non enregistrées de a.pdf : le traitement part du fichier enregistré.',
  ]);
});

test.each([
  ['Page {page} sur {pages}', []],
  ['{title}', []],
  ['{title} - {page}', [expect.stringContaining('numérotées fichier par fichier')]],
])('a footer « %s » of files that become one document', async (center, expected) => {
  const { app, add } = play();
  add('/a.pdf');
  const headerFooter = { ...DEFAULT_HEADER_FOOTER, footer: { ...EMPTY_BAND, center } };
  changeSettings(app, { sameFolder: true, combine: true, headerFooter });
  expect(await batchWarnings(app)).toEqual(expected);
});

test('a profile that a sequence names and that is gone is told before the run', async () => {
  const { app, add } = play();
  add('/a.pdf');
  changeSettings(app, { sameFolder: true, profileId: 'gone' });
  expect(await batchWarnings(app)).toEqual([expect.stringContaining('n’existe plus')]);
});

test('a file stays an original when it is not worked on this time, or has left the list with its result', async () => {
  const { app, add } = play({ '/in': ['a.pdf', 'b.pdf'] });
  add('/in/a.pdf', '/in/b.pdf');
  app.set(batchRun, { statuses: new Map([['/in/a.pdf', { state: 'done', name: '', note: '', location: '' }]]) });
  removeDone(app);
  app.set(batchFiles, withCheck(app.get(batchFiles), '/in/b.pdf', false));
  add('/other/a.pdf', '/other/b.pdf');
  changeSettings(app, { folder: '/in', overwrite: true });
  expect(await batchWarnings(app)).toEqual([expect.stringContaining('(a.pdf, b.pdf) : les nouveaux seront numérotés')]);
});

test('the files that are left go on with the numbers of those that are done', () => {
  const { app, add } = play();
  add('/a.pdf', '/b.pdf', '/c.pdf');
  changeSettings(app, { headerFooter: DEFAULT_HEADER_FOOTER });
  const statuses = new Map<string, BatchFileStatus>([
    ['/a.pdf', { state: 'done', name: '', note: '', location: '', numbered: { before: 0, pages: 12 } }],
    ['/b.pdf', { state: 'failed', error: '', numbered: { before: 12, pages: 2 } }],
  ]);
  app.set(batchRun, { statuses });
  removeDone(app);
  expect(app.get(batchChoices).settings.headerFooter?.bates.start).toBe(13);
});

test('a sequence that protects files never leaves them open without a word', async () => {
  const { app, add } = play();
  add('/a.pdf');
  changeSettings(app, { mail: true });
  app.set(askedAnew, { protect: true });
  expect(await batchWarnings(app)).toEqual([expect.stringContaining('que vous n’avez pas redonné')]);
  app.set(batchChoices, {
    security: { userPassword: 'clé', ownerPassword: '', permissions: ALL_PERMISSIONS },
  });
  expect(await batchWarnings(app)).toEqual([]);
});
