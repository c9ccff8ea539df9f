/*
 * Runs `saveParts` against a played platform whose file calls leave their traces in `log` and
 * `made`. The variables `free` and `lockedFor` steer how that platform answers, and all of them
 * are reset before each test, together with a new window holding a three-page document.
 */
import '../../../../../test/engineInNode';
import { beforeEach, expect, test } from 'vitest';
import { answer } from '../../../../../test/answer';
import { openFiles } from '../../../../../test/engineInNode';
import { handmade } from '../../../../../test/fixtures/handmade';
import { pdfReaders } from '../../../../../test/pdfReaders';
import { playPlatform } from '../../../../../test/playPlatform';
import { documentState } from '../../../state/document/document';
import { statusLine } from '../../../state/frame/status';
import type { AppWindow } from '../../../window/appWindow';
import { createAppWindow } from '../../../window/createAppWindow';
import { saveParts } from './saveParts';

const log: string[] = [];
/**
 * Bytes by file index: the parts first, then the further files.
 */
const made = new Map<number, Uint8Array>();
/**
 * The room that the played folder reports; null unless a test sets it.
 */
let free: number | null = null;
/** So many attempts fail. */
let lockedFor = 0;
let app: AppWindow;

beforeEach(async () => {
  log.length = 0;
  made.clear();
  free = null;
  lockedFor = 0;
  const { platform } = playPlatform({
    async prepareFiles(_title, names) {
      log.push(`asked for ${names.join(' ')}`);
      // Null plays a user who picks no folder; the name "non.pdf" triggers it.
      return names.includes('non.pdf') ? null : { token: 't', folder: '/d', free };
    },
    async addToFile(_token, index, bytes) {
      made.set(index, bytes);
    },
    async placeFiles() {
      // Compared before it is lowered: 3 gives three failures, then success.
      log.push(lockedFor-- > 0 ? 'locked' : 'placed');
      if (log.at(-1) === 'locked') throw new Error('« a.pdf » est ouvert dans un autre programme.');
    },
    dropFiles: async () => void log.push('dropped'),
  });
  app = createAppWindow(platform, []);
  await openFiles(app, handmade('A1 A2 A3'));
});

/**
 * Makes one part of one page per name, from page `index` on. It gives the folder on success, null
 * when no folder was picked, and undefined when the action failed before `saved` was set.
 */
async function save(names: string[], index = 0) {
  const { pages } = app.get(documentState);
  const parts = names.map((name, at) => ({ name, pages: pages.slice(at + index, at + index + 1), title: 'T' }));
  let saved: Awaited<ReturnType<typeof saveParts>> | undefined;
  await app.run('division', async inner => {
    saved = await saveParts(inner, { title: '?', parts, more: [{ name: 'index.html', bytes: new Uint8Array(1) }] });
  });
  return saved?.folder ?? saved;
}

test('the folder is asked for first, and the files take their places once all are made', async () => {
  expect(await save(['a.pdf', 'I/b.pdf'])).toBe('/d');
  expect(log).toEqual(['asked for a.pdf I/b.pdf index.html', 'placed']);
  expect([0, 1].map(index => pdfReaders(made.get(index) as Uint8Array).pages())).toEqual([['A1'], ['A2']]);
  expect(await save(['non.pdf'])).toBeNull();
  // Two parts and the index; the save without a folder added nothing.
  expect(made.size).toBe(3);
});

test('a part that fails, or has no room, leaves nothing', async () => {
  // Starting at the third of three pages leaves the second part without any page, which makes it
  // fail.
  expect(await save(['a.pdf', 'b.pdf'], 2)).toBeUndefined();
  free = 100;
  expect(await save(['a.pdf'])).toBeUndefined();
  expect(log.filter(line => !line.startsWith('asked'))).toEqual(['dropped', 'dropped']);
});

test('files that can’t take their places are tried again, or given up', async () => {
  lockedFor = 3;
  const press = (label: string) => answer('ouvert dans un autre programme', label);
  const saving = save(['a.pdf']);
  await press('Réessayer');
  await press('Fermer');
  expect([await saving, log.slice(1)]).toEqual([undefined, ['locked', 'locked', 'dropped']]);
  // The first save used up two of the three failures, so this one fails once and its retry
  // succeeds.
  expect((await Promise.all([save(['a.pdf']), press('Réessayer')]))[0]).toBe('/d');
});

test('no part takes the place of the document itself, even where the user lets files be replaced', async () => {
  // The location differs from the part's name in case only, and must still count as the same file.
  app.doc.markSaved({ name: 'b.pdf', location: '/d/B.PDF' });
  expect(await save(['a.pdf', 'b.pdf'])).toBeUndefined();
  expect([log.at(-1), made.size]).toEqual(['dropped', 0]);
  expect(app.get(statusLine)).toContain('« b.pdf » est le fichier du document ouvert');
});
