/*
 * Plays a tab that watches a folder, with fake time and a fake platform, and checks its tasks, its
 * log and its status bar. The helper play starts the watcher and returns the levers: files arrive
 * through arrays that the next look empties, conversions end when a test ends them, and a map says
 * what becomes of a source file afterwards. Time moves only through pass, so a test first sets
 * what the folder will answer, then lets seconds go by, then reads the state. Names serve as keys
 * for running conversions, full paths for the ends of files.
 */
import { describe, expect, onTestFinished, test, vi } from 'vitest';
import { playWindow } from '../../../../test/playWindow';
import type { Arrivals, FailedFile, SourceEnd } from '../../../bridge/watchFolder';
import { retryTask, type WatchTask } from '../../../core/watchFolder/watchTasks';
import { fileName } from '../../../shared/fileName';
import { convertWatched } from '../../pdf/watchFolder/convertWatched';
import { setStatus } from '../../state/frame/status';
import { changeTasks, saveWatchFolder, watchFolder, watchLog, watchRun } from '../../state/watchFolder/watchFolder';
import { runWatchFolder } from './runWatchFolder';

// No PDF is made here: play gives this mock its behaviour anew for each test.
vi.mock(import('../../pdf/watchFolder/convertWatched'), () => ({ convertWatched: vi.fn() }));

const SETTINGS = { enabled: true, input: '/in', output: '/out' };

/** A tab that watches a folder. Conversions last until the test ends them. */
async function play({
  isPrimary = true,
  ...settings
}: {
  isPrimary?: boolean;
  processes?: 2;
  clearSuccess?: true;
} = {}) {
  // Must come before the watcher starts, or its timers would run on real time and pass could not
  // move them.
  vi.useFakeTimers();
  const arriving: string[] = [];
  const moved: { from: string; to: string }[] = [];
  // Conversions under way, by file name, each with the function that ends it: with a sentence it
  // fails, without one it succeeds. The order of the keys is the order in which they began.
  const running = new Map<string, (failure?: string) => void>();
  // What the platform answers for a path once its conversion is over. A path that is not in it
  // counts as stored in the subfolder of treated files.
  const ends = new Map<string, SourceEnd>();
  // An object, so that a test can change the answer later: the platform reads it at each question.
  const primary = { is: isPrimary };
  const output = { closed: '' };
  const failed: FailedFile[] = [];
  const barred: string[] = [];
  // Splicing from 0 hands the waiting items over and empties the arrays, so each is reported by
  // one look only. The closed sentence is copied instead and comes back at every look until a test
  // clears it.
  const findArrivals = vi.fn(async () => ({
    barred: barred.splice(0),
    arrived: arriving.splice(0),
    moved: moved.splice(0),
    failed: failed.splice(0),
    ...output,
  }));
  vi.mocked(convertWatched)
    .mockReset()
    .mockImplementation(
      (_platform, { name, location }) =>
        new Promise((resolve, reject) => {
          // The promise stays open until this function is called, which lets a test look at tasks
          // while they run.
          running.set(name, failure => {
            // Removed first, so that the keys show only what still runs, and the same name can be
            // converted again later.
            running.delete(name);
            if (failure) reject(new Error(failure));
            else resolve({ written: [`${fileName(location)}.pdf`], notes: ['note', 'flou'], missing: ['flou'] });
          });
        }),
    );
  const window = playWindow([], {
    isPrimaryTab: async () => primary.is,
    findArrivals,
    // Null stands for a file that has vanished before its conversion; otherwise the path itself is
    // what gets converted.
    beginConversion: async path => (ends.get(path)?.is === 'gone' ? null : path),
    endConversion: async path => ends.get(path) ?? { is: 'stored', location: `/in/Traités/${fileName(path)}` },
    // The same answers as endConversion, for files put away without a new conversion: an end set
    // to stuck holds for both.
    putAway: async path => ends.get(path) ?? { is: 'stored', location: `/in/Traités/${fileName(path)}` },
  });
  // Read while the folder was not watched, before another tab has switched it on.
  window.app.set(watchFolder, { settings: { ...SETTINGS, enabled: false } });
  saveWatchFolder({ ...SETTINGS, ...settings });
  const watching = new AbortController();
  // Stops the watcher at the end of the test, so that it does not go on looking during the next
  // one.
  onTestFinished(() => watching.abort());
  onTestFinished(() => void vi.useRealTimers());
  runWatchFolder(window.app, watching.signal);
  // Lets time go by in three steps: timers due within the seconds given, then modules imported on
  // demand, which fake time does not wait for, then one more millisecond for what those modules
  // have started.
  const pass = async (seconds: number) => {
    await vi.advanceTimersByTimeAsync(seconds * 1000);
    await vi.dynamicImportSettled();
    await vi.advanceTimersByTimeAsync(1);
  };
  await pass(0);
  return {
    ...window,
    findArrivals,
    moved,
    output,
    failed,
    barred,
    running,
    ends,
    primary,
    pass,
    /** The files are there at the next look. */
    async arrive(...names: string[]) {
      // Put in the order given, which is the order in which the tasks are expected to start.
      arriving.push(...names.map(name => `/in/${name}`));
      await pass(5);
    },
    async end(name: string, failure?: string) {
      // Gives a conversion that is about to begin the time to register itself; the pass after the
      // call lets its outcome reach the tasks and the log. A name that is not running is passed
      // over.
      await pass(0.1);
      running.get(name)?.(failure);
      await pass(0.1);
    },
    // Read afresh at each call, in the order of the run's list and not in that of the dialog.
    tasks: () => window.app.get(watchRun).tasks.map(({ name, state }) => `${name} ${state}`),
    first: () => window.app.get(watchRun).tasks[0] as WatchTask,
  };
}

test('as many files as the settings say are converted at a time, the oldest first', async () => {
  const { app, arrive, end, running, tasks, pass } = await play({ processes: 2 });
  await arrive('a', 'b', 'c', 'd');
  expect([...running.keys()]).toEqual(['a', 'b']);
  // A pause holds back new conversions but not those under way: b ends and frees a place, yet c
  // still waits and a still runs.
  app.set(watchRun, { isPaused: true });
  await end('b');
  expect(tasks()).toEqual(['a running', 'b done', 'c waiting', 'd waiting']);
  app.set(watchRun, { isPaused: false });
  await end('a');
  await pass(1);
  // Once the pause is over and a has ended too, both places are free and are filled by c and d
  // together.
  expect([...running.keys()]).toEqual(['c', 'd']);
  expect(convertWatched).toHaveBeenCalledTimes(4);
});

test('only one tab looks; when it closes, the next one goes on', async () => {
  const { findArrivals, primary, pass } = await play({ isPrimary: false });
  await pass(60);
  expect(findArrivals).not.toHaveBeenCalled();
  // The tab asks again by itself whether it has become the primary one; nothing else tells it
  // here.
  primary.is = true;
  await pass(5);
  expect(findArrivals).toHaveBeenCalledOnce();
});

test('a folder that has answered slowly once is looked at again within a minute', async () => {
  const { findArrivals, pass } = await play();
  // Kept so that the slow look gives the usual answer after its delay; looks after it use the
  // quick one again.
  const answer = findArrivals.getMockImplementation() as typeof findArrivals;
  findArrivals.mockImplementationOnce(async () => {
    await new Promise(resolve => setTimeout(resolve, 40_000));
    return answer();
  });
  // The slow look takes 40 seconds. After 75 seconds there has still been just one, and 31 seconds
  // later the second has come: the wait grows with a slow answer, but not without limit.
  await pass(5 + 40 + 30);
  expect(findArrivals).toHaveBeenCalledOnce();
  await pass(31);
  expect(findArrivals).toHaveBeenCalledTimes(2);
});

test('settings of another tab count at once, and files of the former folder wait no longer', async () => {
  const { findArrivals, pass, arrive, tasks } = await play();
  await arrive('a.png', 'b.png');
  expect(tasks()).toEqual(['a.png running', 'b.png waiting']);
  // Forgets the calls made for the first folder but keeps the answers, so the last check sees only
  // looks at the new one.
  findArrivals.mockClear();
  saveWatchFolder({ ...SETTINGS, input: '/autre', source: 'pdf' });
  // Sent by hand, because a browser tells only the other windows of a change in storage, never the
  // one that made it.
  dispatchEvent(new StorageEvent('storage', { key: 'ostrel.dossierSurveille' }));
  await pass(5);
  // The running file is finished although its folder is no longer watched; only the waiting one is
  // dropped.
  expect(tasks()).toEqual(['a.png running']);
  expect(findArrivals.mock.calls).toEqual([[expect.any(String), '/autre', '/out', ['pdf'], false, expect.anything()]]);
});

describe('a file', () => {
  test('that fails says why, and can be tried again from where it lies', async () => {
    const { app, arrive, end, first, said } = await play();
    await arrive('a');
    await end('a', 'page illisible');
    // The failed file has been put away all the same, so its location is no longer the one it
    // arrived at, and the new try has to start from there.
    expect(first()).toMatchObject({
      state: 'failed',
      detail: 'page illisible',
      location: '/in/Traités/a',
      stored: true,
    });
    expect(said()).toBe('Dossier surveillé : « a » non converti (page illisible).');
    expect(app.get(watchLog).entries).toMatchObject([{ name: 'a', state: 'failed', detail: 'page illisible' }]);
    changeTasks(app, tasks => retryTask(tasks, first().id));
    await end('a');
    expect(first()).toMatchObject({ state: 'done', detail: 'note · flou', results: ['a.pdf'] });
    // The task shows the notes with what is to be checked among them; the log sets that apart and
    // puts the file made in its detail instead. The newest entry is the first.
    expect(app.get(watchLog).entries[0]).toMatchObject({ detail: 'a.pdf · note', toCheck: 'flou' });
  });

  test('that failed just before its tab went is listed again, and logged once', async () => {
    const { app, failed, pass, tasks, arrive, end } = await play();
    await arrive('a');
    await end('a', 'illisible');
    const lost = { reason: 'illisible', location: '/in/Traités/b (2)' };
    // The file a is reported at the very place where its task already has it, so it adds neither
    // task nor line. The file b is unknown and gets both, under its own name although it was
    // stored under another.
    failed.push({ name: 'a', reason: 'illisible', location: '/in/Traités/a' }, { name: 'b', ...lost });
    await pass(5);
    expect(tasks()).toEqual(['a failed', 'b failed']);
    expect(app.get(watchLog).entries.map(({ name }) => name)).toEqual(['b', 'a']);
  });

  test('that can’t be moved is not converted again, neither by itself nor by its user', async () => {
    const { app, arrive, end, ends, first, moved, pass } = await play();
    ends.set('/in/a', { is: 'stuck', reason: 'verrouillé' });
    await arrive('a');
    await end('a');
    // The conversion succeeded and its result is kept, but the task counts as failed because the
    // source is still in the watched folder.
    const detail = 'converti en « a.pdf », mais resté dans le dossier surveillé : verrouillé · flou';
    expect(first()).toMatchObject({ state: 'failed', detail, results: ['a.pdf'] });
    changeTasks(app, tasks => retryTask(tasks, first().id));
    await pass(1);
    expect(first()).toMatchObject({ state: 'failed', detail });
    // The retry has only tried to move the file again: a second conversion would make the same PDF
    // twice.
    expect(convertWatched).toHaveBeenCalledOnce();
    // The file has been moved after all, and the next look says where to. That alone turns the
    // task to done, and its line in the log is replaced, not joined by a second.
    moved.push({ from: '/in/a', to: '/in/Traités/a' });
    await pass(5);
    expect(first()).toMatchObject({ state: 'done', location: '/in/Traités/a' });
    const { entries } = app.get(watchLog);
    expect(entries).toMatchObject([{ name: 'a', state: 'done', detail: 'a.pdf · note', toCheck: 'flou' }]);
  });

  test('that is moved at the second try still has its result to be checked', async () => {
    const { app, arrive, end, ends, first, pass } = await play();
    ends.set('/in/a', { is: 'stuck', reason: 'verrouillé' });
    await arrive('a');
    await end('a');
    // Without an end of its own the path is stored, so this retry succeeds in moving what the
    // first try had converted.
    ends.clear();
    changeTasks(app, tasks => retryTask(tasks, first().id));
    await pass(1);
    expect(app.get(watchLog).entries).toMatchObject([{ state: 'done', toCheck: 'flou' }]);
  });

  test('of the same name as one that could not be moved has a line of its own', async () => {
    const { app, arrive, end, ends } = await play();
    ends.set('/in/scan', { is: 'stuck', reason: 'verrouillé' });
    await arrive('scan');
    await end('scan');
    // Its user has taken it away, and scans another.
    await arrive('scan');
    await end('scan');
    // Both files had the path /in/scan, so the path alone can't tell whether a line is to be
    // replaced: the second file must not overwrite the line of the first.
    expect(app.get(watchLog).entries.map(({ name }) => name)).toEqual(['scan', 'scan']);
  });

  test('waits while its output folder takes nothing, and its user hears of it once', async () => {
    const { app, arrive, end, ends, output, pass, said, tasks } = await play({ processes: 2 });
    const reason = 'plus de place — les fichiers attendent';
    // Held means that the output folder is at fault and not the file: its task goes back to
    // waiting instead of failing, and the log gives this reason rather than the error of the
    // conversion.
    ends.set('/in/a', { is: 'held', reason });
    await arrive('a', 'b', 'c');
    output.closed = reason;
    await end('a', 'plus de place');
    await end('b');
    await pass(600);
    // b was already running and may end, while c is not started in the place it frees. Ten minutes
    // of looks with the same reason have added no second sentence.
    expect([tasks(), said()]).toEqual([['a waiting', 'b done', 'c waiting'], `Dossier surveillé : ${reason}`]);
    expect(app.get(watchLog).entries.map(({ name, detail }) => [name, detail])).toEqual([
      ['b', 'b.pdf · note'],
      ['a', reason],
    ]);

    ends.clear();
    output.closed = '';
    await pass(5);
    await end('a');
    // One look without a reason is enough to go on: a is converted at last and c takes the other
    // place.
    expect(tasks()).toEqual(['a done', 'b done', 'c running']);
  });

  test.each(['gone', 'unfinished'] as const)('that is %s is no failure', async is => {
    const { app, arrive, end, ends, tasks, pass } = await play();
    ends.set('/in/a', { is });
    await arrive('a');
    // A file that is gone never starts, for beginConversion answers null. An unfinished one does
    // start and fails, and only its end shows that it was still being written; neither leaves a
    // task or a line.
    if (is === 'unfinished') await end('a', 'fin du fichier manquante');
    await pass(1);
    expect([tasks(), app.get(watchLog).entries]).toEqual([[], []]);
  });
});

describe('the status bar', () => {
  test('tells now and then, and never in place of what the user has done himself', async () => {
    const { app, arrive, end, said, pass } = await play();
    await arrive('a', 'b', 'c');
    await end('a');
    expect(said()).toBe('Dossier surveillé : « a » converti en « a.pdf ».');
    await end('b');
    await end('c');
    // The sentences for b and c are held back, as the one for a has just been said. After 15
    // seconds they come as one, with the count 2.
    expect(said()).toContain('« a »');
    await pass(15);
    expect(said()).toBe('Dossier surveillé : 2 fichiers convertis.');
    setStatus(app, 'Enregistré.');
    await pass(60);
    await arrive('d');
    await end('d');
    // The user's own message is still there, so the sentence for d waits and is tried again every
    // 15 seconds. It is alone by then, so it names its file instead of a count.
    expect(said()).toBe('Enregistré.');
    setStatus(app, '');
    await pass(15);
    expect(said()).toContain('« d »');
  });

  test('keeps a failure until the user has seen it', async () => {
    const { app, arrive, end, said, pass } = await play();
    setStatus(app, 'Enregistré.');
    await arrive('a', 'b');
    await end('a', 'illisible');
    await end('b');
    expect(said()).toBe('Enregistré.');
    setStatus(app, '');
    await pass(60);
    // Both sentences have waited for the bar to be free. The failure takes it, and the success of
    // b can't replace it until the bar is cleared again.
    expect(said()).toBe('Dossier surveillé : « a » non converti (illisible).');
    setStatus(app, '');
    await pass(15);
    expect(said()).toContain('« b » converti');
  });

  test('names a file that nobody can read', async () => {
    const { barred, said, pass } = await play();
    barred.push('/in/a.docx');
    await pass(5);
    expect(said()).toContain('« a.docx » attend');
  });

  test('names a trouble of the folder once, and a silence', async () => {
    const { app, findArrivals, said, pass } = await play();
    setStatus(app, 'Enregistré.');
    findArrivals.mockRejectedValue(new Error('le dossier « /in » est introuvable'));
    // The trouble finds the bar taken and is not yet counted as told, so the next look after the
    // clearing tries again.
    await pass(5);
    setStatus(app, '');
    await pass(5);
    expect(said()).toBe('Dossier surveillé : le dossier « /in » est introuvable');
    setStatus(app, '');
    await pass(60);
    // The looks go on failing for the same reason, but once told it is not repeated, even after
    // the user has cleared it.
    expect(said()).toBe('');
    let answer: (arrivals: Arrivals) => void = () => {};
    // The same open promise for every further look: the folder neither answers nor fails until the
    // test calls answer.
    findArrivals.mockReturnValue(
      new Promise(resolve => {
        answer = resolve;
      }),
    );
    await pass(30);
    expect(said()).toBe('Dossier surveillé : « in » ne répond pas');
    // The test has played 100 seconds by now. A look every 5 seconds would make 20, so fewer means
    // that a folder in trouble is asked less often.
    expect(findArrivals.mock.calls.length).toBeLessThan(20);
    answer({ arrived: [], barred: [], moved: [], failed: [], closed: '' });
    await pass(1);
    // The first good answer takes back the sentence about the trouble, since it is still the one
    // shown.
    expect(said()).toBe('');
  });
});
