import { mkdirSync, mkdtempSync, rmSync, symlinkSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { installedApp } from './installedApp';

/** As the browser itself names it. */
const APP = 'boohmopiemjmifapfhkacdleopkaibla';

test('the app is found where the browser has installed it, unless another browser still has the profile', () => {
  const profile = mkdtempSync(join(tmpdir(), 'ostrel-app-'));
  onTestFinished(() => rmSync(profile, { recursive: true }));
  expect(installedApp(profile)).toBeNull();
  mkdirSync(join(profile, 'Default/Web Applications/Manifest Resources', APP), { recursive: true });
  expect(installedApp(profile)).toBe(APP);
  if (process.platform === 'win32') writeFileSync(join(profile, 'lockfile'), '');
  else symlinkSync(`computer-${process.pid}`, join(profile, 'SingletonLock'));
  expect(installedApp(profile)).toBeNull();
});
