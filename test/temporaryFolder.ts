import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, onTestFinished, vi } from 'vitest';

const newFolder = () => mkdtempSync(join(tmpdir(), 'ostrel-test-'));
const remove = (folder: string) => rmSync(folder, { recursive: true, force: true, maxRetries: 10 });

/** A folder that goes with the test, or when `atEnd` says. */
export function temporaryFolder(atEnd: (end: () => void) => void = onTestFinished) {
  const folder = newFolder();
  atEnd(() => remove(folder));
  return folder;
}

/** One that is meanwhile the temporary folder of the system. */
export function systemTemporaryFolder() {
  const folder = temporaryFolder();
  vi.stubEnv(process.platform === 'win32' ? 'TEMP' : 'TMPDIR', folder);
  onTestFinished(() => void vi.unstubAllEnvs());
  return folder;
}

/** The program's profile for all tests of a file: the core chooses it once. */
export function temporaryProfile() {
  const profile = newFolder();
  process.env.OSTREL_PROFILE = profile;
  afterAll(() => {
    remove(profile);
    // The journal writes its last lines there once more.
    process.once('exit', () => remove(profile));
  });
  return profile;
}
