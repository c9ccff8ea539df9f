/*
 * Plays the settings and the task list of the watched folder in a drawn window whose platform
 * calls are stubs. Stored settings or tasks are put in place first, then the dialog is drawn and
 * worked through its visible labels. The checks wait for the text to appear, since folders are
 * listed and tried asynchronously, and then compare what was stored or called.
 */
import 'fake-indexeddb/auto';
import { expect, test, vi } from 'vitest';
import { answer } from '../../../../test/answer';
import { draw } from '../../../../test/draw';
import { playWindow } from '../../../../test/playWindow';
import type { SourceEnd } from '../../../bridge/watchFolder';
import type { WatchTask } from '../../../core/watchFolder/watchTasks';
import { loadWatchFolder, saveWatchFolder, watchRun } from '../../state/watchFolder/watchFolder';
import { pauseWatching, watchIsPaused } from '../../state/watchFolder/watchPause';
import { watchUi } from '../../state/watchFolder/watchUi';
import { WatchFolderHost } from './settings/WatchFolderHost';
import { WatchTasksHost } from './tasks/WatchTasksHost';

/**
 * Compares only the beginning, as the text of a label also holds the options of a select within
 * it. A missing field gives undefined in spite of the cast, which one test relies on.
 */
const field = (host: Element, label: string) => {
  const found = [...host.querySelectorAll('label')].find(({ textContent }) => textContent?.startsWith(label));
  return found?.querySelector('input, select') as HTMLInputElement & HTMLSelectElement;
};
const button = (host: Element, label: string) =>
  [...host.querySelectorAll('button')].find(({ textContent }) => textContent === label) as HTMLButtonElement;

/**
 * Saves before drawing, so that the dialog opens with these settings. The picker answers with the
 * given folder.
 */
function openSettings(stored: Parameters<typeof saveWatchFolder>[0], picked = '') {
  saveWatchFolder(stored);
  const window = playWindow([], {
    // The second name is that of an Office lock file: the dialog is expected to count one file,
    // not two.
    listFolder: async () => ['/in/a.png', '/in/~$a.docx'],
    tryFolder: async folder => {
      if (folder === '/plein') throw new Error('plus de place');
    },
    pickFolder: async () => picked,
  });
  return { ...window, host: draw(window.app, <WatchFolderHost />) };
}

test('the folder is watched once both folders are there and differ', async () => {
  // The folder that will be picked is the one that the stub refuses. The refusal is shown, yet
  // saving still goes through.
  const { app, host, said } = openSettings({ enabled: false, input: '/in', output: '' }, '/plein');
  // Paused beforehand, to show that saving with the watch on ends the pause.
  pauseWatching(true);
  const save = () => button(host, 'Enregistrer');
  // With the watch off, a missing folder does not prevent saving.
  expect(save().disabled).toBe(false);
  field(host, 'Surveiller le dossier').click();
  await vi.waitFor(() => expect(save().disabled).toBe(true));
  expect(host.textContent).toContain('Choisissez les deux dossiers.');
  await vi.waitFor(() => expect(host.textContent).toContain('1 fichier s’y trouve déjà'));
  host.querySelector<HTMLElement>('[aria-label^="Dossier des PDF"]')?.click();
  await vi.waitFor(() => expect(host.textContent).toContain('plus de place'));
  save().click();
  await vi.waitFor(() => expect(said()).toBe('Dossier surveillé : /in → /plein'));
  expect([app.get(watchUi).isOn, watchIsPaused()]).toEqual([true, false]);
  expect(loadWatchFolder()).toEqual({ enabled: true, input: '/in', output: '/plein' });
});

// The first row differs from the input folder only in case, slashes and a trailing slash, and
// still has to count as the same one.
test.each([
  ['the same folder, spelled otherwise', { output: 'c:/IN/' }, 'Le dossier des PDF doit être différent'],
  ['a sequence that has been deleted', { sequenceId: 'gone' }, 'La séquence choisie a été supprimée'],
  ['a creation profile that has been deleted', { profileId: 'gone' }, 'Le profil choisi a été supprimé'],
])('%s has to be chosen anew', async (_what, stored, reason) => {
  const { host } = openSettings({ enabled: true, input: 'C:\\In', output: 'C:\\Out', ...stored });
  await vi.waitFor(() => expect(host.textContent).toContain(reason));
  expect(button(host, 'Enregistrer').disabled).toBe(true);
});

test('what a sequence takes the place of comes back with « aucune »', async () => {
  const stored = { enabled: true, input: '/in', output: '/out', format: 'pdfa', pdfaLevel: '3b' } as const;
  const { host } = openSettings({ ...stored, sequenceId: 'gone' });
  // Even a sequence that no longer exists locks the format and hides the PDF/A level.
  expect([field(host, 'Fichier produit').disabled, field(host, 'Niveau')]).toEqual([true, undefined]);
  const sequences = field(host, 'Séquence');
  sequences.value = '0';
  // Setting the value from a script fires no event, so the change is sent by hand.
  sequences.dispatchEvent(new Event('change', { bubbles: true }));
  await vi.waitFor(() => expect(field(host, 'Niveau').selectedOptions[0]?.text).toBe('PDF/A-3b'));
  button(host, 'Enregistrer').click();
  // The format and level come back unchanged, and the sequence is gone from what is stored.
  await vi.waitFor(() => expect(loadWatchFolder()).toEqual(stored));
});

// Each row gives the state, the end that the stub reports, the tasks left, the calls to put the
// file away and the message shown. A suspended task is treated like a waiting one; a failed one
// leaves its file alone.
test.each<[WatchTask['state'], end: SourceEnd['is'], left: number, putAway: number, said: string]>([
  ['waiting', 'stored', 0, 1, ''],
  ['suspended', 'stuck', 0, 1, '« a.png » est resté dans le dossier surveillé : verrouillé'],
  ['failed', 'stored', 0, 0, ''],
])('of a removed task that was %s, the file is put away if it waited', async (state, is, left, calls, said) => {
  const putAway = vi.fn(async () => ({ is, reason: 'verrouillé', location: '' }) as SourceEnd);
  const { app } = playWindow([], { putAway, isPrimaryTab: async () => true });
  const task = { id: 'a', name: 'a.png', location: '/in/a.png', state, detail: '', results: [], added: 0 };
  app.set(watchRun, { tasks: [task] });
  const host = draw(app, <WatchTasksHost onSettings={() => {}} onClose={() => {}} />);
  host.querySelector<HTMLElement>('[role=option]')?.click();
  await answer('Surveiller et convertir', 'Supprimer la tâche');
  // Where no message is expected, the wait below is met at once. Imports still under way have to
  // finish first, or the calls might be counted too early.
  await vi.dynamicImportSettled();
  await vi.waitFor(() => expect(host.querySelector('[role=alert]')?.textContent ?? '').toBe(said));
  expect([app.get(watchRun).tasks.length, putAway.mock.calls.length]).toEqual([left, calls]);
});

test('files that are done hide neither the others nor what another tab logs', async () => {
  const { app } = playWindow([], { isPrimaryTab: async () => true });
  const task = { location: '', detail: '', results: [], added: 0 };
  const states = { a: 'done', b: 'done', c: 'failed', d: 'waiting' } as const;
  app.set(watchRun, { tasks: Object.entries(states).map(([id, state]) => ({ ...task, id, name: id, state })) });
  const host = draw(app, <WatchTasksHost onSettings={() => {}} onClose={() => {}} />);
  const names = () => [...host.querySelectorAll('[role=option] > span:first-child')].map(name => name.textContent);
  // Tasks that are not done come first in their own order, then the done ones with the latest
  // first.
  await vi.waitFor(() => expect(names()).toEqual(['c', 'd', 'b', 'a']));
  const key = 'ostrel.dossierSurveille.journal';
  localStorage.setItem(key, JSON.stringify([{ date: '2026-01-05T10:00:00.000Z', name: 'e.png', state: 'done' }]));
  // The browser sends this event only to other windows, so a change from another tab has to be
  // played by hand.
  dispatchEvent(new StorageEvent('storage', { key }));
  await vi.waitFor(() => expect(host.textContent).toContain('e.png'));
});
