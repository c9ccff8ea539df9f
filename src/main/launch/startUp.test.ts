import { readFileSync, writeFileSync } from 'node:fs';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { FakeShell } from '../../../test/fakeShell';
import { temporaryFolder, temporaryProfile } from '../../../test/temporaryFolder';
import type { Caller } from '../shell/serve';
import { startupPrefsFile } from '../startupPrefs';
import { setupGraphics } from './graphics';
import { showSplashUntil } from './splash';

temporaryProfile();
beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

test.each([
  [[10, 50], false],
  [[10, 61], true],
])('after crashes of the graphics card at %j s, the next launch uses it: %s', async (seconds, usesIt) => {
  const prefs = startupPrefsFile(temporaryFolder());
  writeFileSync(prefs.path, '{"ecran":false,"acceleration":"non","autre":1}');
  const graphics = setupGraphics(prefs, false);
  for (const second of seconds) setTimeout(graphics.processGone, second * 1000, false);
  vi.runAllTimers();
  expect(setupGraphics(prefs, false).active).toBe(usesIt);
  await graphics.handlers.setGraphics?.({} as Caller, true);
  expect(readFileSync(prefs.path, 'utf8')).toBe('{"ecran":false,"acceleration":true}');
});

test.each([
  ['sooner', 1000, []],
  [
    'later',
    3000,
    [
      [0.525, 'deux'],
      [1, 'Ouverture…'],
    ],
  ],
])('a window that comes %s, after %i ms, and its splash', async (_, windowMs, told) => {
  const shell = new FakeShell();
  const after = (ms: number) => new Promise<void>(end => setTimeout(end, ms));
  showSplashUntil(shell, after(windowMs), [
    { label: 'un', weight: 1, done: Promise.reject(new Error('no')) },
    { label: 'deux', weight: 1, done: after(2000) },
  ]);
  await vi.advanceTimersByTimeAsync(windowMs - 1);
  expect(shell.windows.map(({ alive }) => alive)).toEqual(told.length ? [true] : []);
  await vi.runAllTimersAsync();
  expect(shell.windows.filter(({ alive }) => alive)).toEqual([]);
  expect(shell.views.flatMap(view => view.told.map(({ values }) => values))).toEqual(told);
});
