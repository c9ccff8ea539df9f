import { existsSync, mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, it, onTestFinished } from 'vitest';
import { beginProfile } from './beginProfile';

it.skipIf(process.platform === 'win32')('begins a profile as a copy, and does without one that cannot be made', () => {
  const folder = mkdtempSync(join(tmpdir(), 'ostrel-profile-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const prepared = join(folder, 'prepared');
  mkdirSync(prepared);
  writeFileSync(join(prepared, 'app'), 'installed');

  beginProfile(join(folder, 'first'), prepared);
  expect(readFileSync(join(folder, 'first', 'app'), 'utf8')).toBe('installed');

  writeFileSync(join(folder, 'second.new'), '');
  beginProfile(join(folder, 'second'), prepared);
  expect(existsSync(join(folder, 'second'))).toBe(false);
});
