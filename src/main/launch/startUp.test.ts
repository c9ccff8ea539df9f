import { readFileSync, writeFileSync } from 'node:fs';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { FakeShell } from '../../../test/fakeShell';
import { temporaryFolder, temporaryProfile } from '../../../test/temporaryFolder';
import type { Caller } from '../shell/serve';
import { startupPrefsFile } from '../startupPrefs';
import { setupGraphics } from './graphics';
import { runStartup, showSplash } from './splash';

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
  ['shown', 200, 1600],
  ['shown', 3000, 3400],
  ['shown', 99_000, 15_400],
  ['not yet shown', 200, 200],
  ['off', 2000, 2000],
])('with the splash %s and steps of %i ms, the window comes after %i ms', async (state, stepMs, expected) => {
  const shell = new FakeShell();
  const splash = state === 'off' ? null : showSplash(shell);
  const steps = [
    { label: 'un', weight: 1, done: Promise.reject(new Error('no')) },
    { label: 'deux', weight: 1, done: new Promise(end => setTimeout(end, stepMs)) },
  ];
  const startedAt = Date.now();
  const ended = runStartup(splash, steps).then(() => Date.now() - startedAt);
  if (state === 'shown') shell.views[0]?.loaded.emit();
  await vi.runAllTimersAsync();
  expect(await ended).toBe(expected);
  if (splash)
    expect(shell.views[0]?.told.slice(1, 3).map(({ values }) => values)).toEqual([
      [0.525, 'deux'],
      [1, 'Ouverture…'],
    ]);
});
