import { describe, expect, test } from 'vitest';
import { insideFolder, sameish, watchCandidate } from './watchCandidate';
import { addLogEntry, LOG_SIZE, parseLog, type WatchLogEntry } from './watchLog';
import { normalizeWatchSettings } from './watchSettings';
import {
  addTasks,
  clearFinished,
  MOST_DONE,
  removeTask,
  retryTask,
  tasksToStart,
  toggleSuspend,
  updateTask,
} from './watchTasks';

const NONE = { enabled: false, input: '', output: '' };

test.each([
  [null, NONE],
  [{ enabled: 'true', input: 5, processes: 1, source: 'all', format: 'pdf', web: 1, ocr: '' }, NONE],
  [{ processes: 2.5, source: 'toString', pdfaLevel: '9z', colorProfile: { kind: 'file' } }, NONE],
  [
    { enabled: true, input: 'C:\\In', processes: '7', source: 'pdf', format: 'tif1', web: true, more: 1 },
    { ...NONE, enabled: true, input: 'C:\\In', processes: 4, source: 'pdf', format: 'tif1', web: true },
  ],
])('stored settings %j are read as %j', (stored, settings) => {
  expect(normalizeWatchSettings(stored)).toEqual(settings);
});

test.each([
  ['C:\\In\\a.docx', true],
  ['c:/in/sous/a.docx', true],
  ['C:\\In\\sous\\traités\\autre\\a.docx', false],
  ['C:\\In\\TRAITE\u0301S\\a.docx', false],
  ['C:\\In\\Sortie\\Mai\\a.docx', false],
  ['C:\\In\\Sorties\\a.docx', true],
  ['C:\\In\\~$a.docx', false],
  ['C:\\In\\a.docx.CRDOWNLOAD', false],
])('of a watched folder, %s is taken: %s', (location, isTaken) => {
  expect(watchCandidate(location, { input: 'c:/in/', output: 'C:\\IN\\sortie' })).toBe(isTaken);
});

test('an output folder around the watched one keeps nothing back', () => {
  expect(watchCandidate('/d/in/a.png', { input: '/d/in', output: '/d' })).toBe(true);
  expect([sameish('C:\\In\\') === sameish('c://in'), insideFolder('/a', ''), insideFolder('/ab', '/a')]).toEqual([
    true,
    false,
    false,
  ]);
});

describe('tasks', () => {
  const files = (...names: string[]) => names.map(name => ({ name, location: `C:\\In\\${name}` }));
  const names = (tasks: readonly { name: string }[]) => tasks.map(({ name }) => name).join('');

  test('a file has one open task, and a new one once that has ended', () => {
    const [a, b] = addTasks([], files('a', 'b'));
    const tasks = updateTask([a, b] as never, a?.id ?? '', { state: 'done' });
    const more = addTasks(tasks, [...files('a'), { name: 'B', location: 'c:/in/B' }]);
    expect([names(more), more[1] === b]).toEqual(['aba', true]);
  });

  test('the oldest waiting ones start, as far as there is room', () => {
    let tasks = addTasks([], files('a', 'b', 'c', 'd', 'e', 'f'));
    const id = (index: number) => tasks[index]?.id ?? '';
    tasks = updateTask(tasks, id(0), { state: 'running' });
    tasks = toggleSuspend(toggleSuspend(tasks, id(1)), id(0));
    expect([1, 2, 9].map(processes => names(tasksToStart(tasks, processes)))).toEqual(['', 'c', 'cde']);
    expect(names(tasksToStart(toggleSuspend(tasks, id(1)), 2))).toBe('b');
  });

  test('a failed one can be tried again; a running one stays', () => {
    let tasks = addTasks([], files('a', 'b', 'c'));
    const [a = '', b = '', c = ''] = tasks.map(({ id }) => id);
    tasks = updateTask(tasks, a, { state: 'failed', detail: 'illisible', stored: true });
    tasks = updateTask(updateTask(tasks, b, { state: 'running' }), c, { state: 'done' });
    expect(names(clearFinished([b, c].reduce(removeTask, tasks)))).toBe('ab');
    expect(retryTask(tasks, a)[0]).toMatchObject({ state: 'waiting', detail: '', stored: true });
  });

  test('the list does not grow for ever', () => {
    const done = addTasks([], files(...Array(MOST_DONE + 5).fill('x')));
    const tasks = [...done.map(task => ({ ...task, state: 'done' as const })), ...addTasks([], files('a'))];
    const more = addTasks(tasks, files('b'));
    expect([more.length, more[0] === tasks[5], names(more.slice(-2))]).toEqual([MOST_DONE + 2, true, 'ab']);
  });
});

test('the log keeps the last entries, or those alone for which somebody has to do something', () => {
  const entry = (state: WatchLogEntry['state'], name = state) => ({ date: '2026-12-30', name, state, detail: '' });
  const full = Array<WatchLogEntry>(LOG_SIZE).fill(entry('done'));
  const log = addLogEntry(full, entry('failed'));
  expect([log.length, log[0]?.name]).toEqual([LOG_SIZE, 'failed']);
  const toCheck = { ...entry('done'), toCheck: 'sans texte lisible' };
  expect(addLogEntry([toCheck, ...log], entry('done'), true)).toEqual([toCheck, entry('failed')]);
  expect(parseLog([5, { name: 'a' }, { ...entry('done'), detail: 5 }])).toEqual([entry('done')]);
  expect(parseLog('texte')).toEqual([]);
});
