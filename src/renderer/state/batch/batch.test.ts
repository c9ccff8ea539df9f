import { expect, test } from 'vitest';
import { playWindow } from '../../../../test/playWindow';
import { ALL_PERMISSIONS } from '../../../core/protection/permissions';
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

function play(existing: Record<string, string[]> = {}, gone: string[] = []) {
  const { app } = playWindow([], {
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
