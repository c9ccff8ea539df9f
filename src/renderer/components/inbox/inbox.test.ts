/*
 * Plays arrivals in a scanner folder against watchInbox and openFromInbox. The facts map stands
 * for the folder: put changes it, and listFolder and fileInfo answer from it. Time is faked, so
 * the 15 s between looks and the 2 s that whole waits pass only when a test advances the clock.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { answer } from '../../../../test/answer';
import { handmade } from '../../../../test/fixtures/handmade';
import { protectedByQpdf } from '../../../../test/pdfReaders';
import { playDocuments } from '../../../../test/playDocuments';
import { playWindow } from '../../../../test/playWindow';
import type { DocumentToOpen } from '../../../bridge/documents';
import { setStatus } from '../../state/frame/status';
import { inbox } from '../../state/ocr/inbox';
import { watchFolder } from '../../state/watchFolder/watchFolder';
import { openFromInbox } from './openFromInbox';
import { watchInbox } from './watchInbox';

/**
 * The location is the key in facts and files, and what ends up in moved.
 */
const reference = (name: string) => ({ name, location: `/scanner/${name}` });

/** A window over a folder that gets files. */
function play(isPrimary = () => true) {
  vi.useFakeTimers();
  const facts = new Map<string, { size: number; modified: number }>();
  const moved: string[] = [];
  const notices: string[] = [];
  const window = playWindow([], {
    isPrimaryTab: async () => isPrimary(),
    setAutomationTray() {},
    automationNotify: (title, text) => void notices.push(`${title}: ${text}`),
    listFolder: async () => [...facts.keys()],
    fileInfo: async paths => paths.map(path => facts.get(path) ?? null),
    // push gives the new length, so one expression records the path and yields a string.
    moveToProcessed: async path => `${moved.push(path)}`,
  });
  // Without a time the file counts as just modified on the fake clock, within the 60 s in which
  // openFromInbox checks for writing.
  const put = (name: string, size: number, modified = Date.now()) =>
    void facts.set(reference(name).location, { size, modified });
  const watching = new AbortController();
  onTestFinished(() => watching.abort());
  const watch = async () => {
    // Not awaited, since it settles only after the abort. The second that follows lets the first
    // look take what is there as known.
    void watchInbox(window.app, '/scanner', watching.signal);
    await vi.advanceTimersByTimeAsync(1000);
  };
  return { ...window, put, moved, notices, watch };
}

test('an arrival is told once, when the scanner has written all of it', async () => {
  const { app, put, said, watch } = play();
  put('ancien.pdf', 9);
  await watch();
  put('nouveau.pdf', 10);
  put('autre.pdf', 10);
  // It grows while the window looks at it.
  const growing = setInterval(() => put('nouveau.pdf', Date.now()), 100);
  // The second look starts at 15 s and compares sizes until 17 s: autre.pdf is told, while
  // nouveau.pdf has grown and is kept out of the known files. The look near 32 s therefore finds
  // it fresh again.
  await vi.advanceTimersByTimeAsync(20_000);
  expect(said()).toContain('1 nouvelle(s) numérisation(s) (autre.pdf)');
  clearInterval(growing);
  await vi.advanceTimersByTimeAsync(20_000);
  expect(said()).toContain('1 nouvelle(s) numérisation(s) (nouveau.pdf)');
  // Emptied so that a second telling in the looks that follow would show.
  setStatus(app, '');
  await vi.advanceTimersByTimeAsync(40_000);
  expect(said()).toBe('');
});

test('only one tab tells of them; the next one has missed nothing', async () => {
  let isPrimary = false;
  const { app, put, said, notices, watch } = play(() => isPrimary);
  app.set(inbox, { folder: '/scanner', notify: true });
  put('ancien.pdf', 10);
  // Makes ancien.pdf older than the cutoff, which lies 15 s before the last look as a secondary
  // tab.
  await vi.advanceTimersByTimeAsync(60_000);
  await watch();
  put('a.pdf', 10);
  put('b.pdf', 10);
  await vi.advanceTimersByTimeAsync(10_000);
  expect(said()).toBe('');
  // That last look was at 60 s, so the cutoff is 45 s. At 75 s this tab takes over: ancien.pdf,
  // from 0 s, counts as told, and the two files from 61 s are fresh.
  isPrimary = true;
  await vi.advanceTimersByTimeAsync(20_000);
  expect(said()).toContain('2 nouvelle(s) numérisation(s) (a.pdf…)');
  expect(notices).toEqual(['Nouvelle numérisation: 2 nouvelle(s) numérisation(s) : a.pdf…']);
});

test('what the watched folder takes is not told: it does not wait', async () => {
  const { app, put, said, watch } = play();
  // The input differs from /scanner in case and final slash, and must still match.
  app.set(watchFolder, { settings: { enabled: true, input: '/Scanner/', output: '/pdf' } });
  await watch();
  put('photo.jpg', 10);
  await vi.advanceTimersByTimeAsync(20_000);
  expect(said()).toBe('');
  put('acte.pdf', 10);
  await vi.advanceTimersByTimeAsync(20_000);
  expect(said()).toContain('(acte.pdf)');
});

test('a file that can’t be read, or is still being written, stays where it is', async () => {
  const { app, put, files, moved } = play();
  files.set('/scanner/a.pdf', handmade('Un'));
  put('a.pdf', 10);
  const opening = openFromInbox(app, reference('a.pdf'));
  // Attached before the clock moves, so that the rejection already has a handler when it comes.
  const refused = expect(opening).rejects.toThrow('« a.pdf » est encore en cours d’écriture');
  await vi.advanceTimersByTimeAsync(1000);
  // Falls between the two readings of whole, at 0 and 2 s: the size goes from 10 to 20, so the
  // file counts as being written.
  put('a.pdf', 20);
  await vi.advanceTimersByTimeAsync(5000);
  await refused;

  vi.useRealTimers();
  // Modified at 0, long ago, so the check for writing is skipped and the failure comes from the
  // content.
  put('b.jpg', 10, 0);
  files.set('/scanner/b.jpg', new TextEncoder().encode('no picture'));
  await expect(openFromInbox(app, reference('b.jpg'))).rejects.toThrow('« b.jpg »');
  expect(moved).toEqual([]);
});

test('a protected file stays until its password is given, and is asked for it once', async () => {
  const moved: string[] = [];
  const elsewhere: DocumentToOpen[] = [];
  const { app, files, state, ready } = playDocuments([], {
    // An old file again: no wait for the scanner comes before the password.
    fileInfo: async () => [{ size: 10, modified: 0 }],
    moveToProcessed: async path => `${moved.push(path)}`,
    openElsewhere: async documents => void elsewhere.push(...documents),
  });
  for (const name of ['a.pdf', 'b.pdf'])
    files.set(reference(name).location, protectedByQpdf(handmade('X'), 'clef', ['256']));

  await ready();
  const leaving = openFromInbox(app, reference('a.pdf'));
  await answer('« a.pdf » est protégé', 'Annuler');
  await leaving;
  // Cancelling makes openable give null, and openFromInbox returns before it opens or moves
  // anything.
  expect([moved, state().pages.length]).toEqual([[], 0]);

  const opening = openFromInbox(app, reference('a.pdf'));
  await answer('« a.pdf » est protégé', 'Ouvrir', 'clef');
  await opening;
  expect([moved, state().pages.length]).toEqual([['/scanner/a.pdf'], 1]);

  // Nothing answers a dialog here: the same password must serve unasked. The window already holds
  // a.pdf, so this one goes elsewhere and carries the password along.
  await openFromInbox(app, reference('b.pdf'));
  expect([moved, elsewhere]).toMatchObject([['/scanner/a.pdf', '/scanner/b.pdf'], [[{ password: 'clef' }]]]);
});
