import { chmod, mkdtemp, readdir, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { testWith } from '../../../test/testWith';
import { editExternally } from './editExternally';

let folder: string;
beforeEach(async () => {
  folder = await mkdtemp(join(tmpdir(), 'ostrel-edit-'));
  for (const name of ['TMPDIR', 'TEMP']) vi.stubEnv(name, folder);
  vi.stubEnv('OSTREL_PROFILE', folder);
});
afterEach(async () => {
  vi.unstubAllEnvs();
  await rm(folder, { recursive: true });
});

async function edit(script: string, name = 'C:\\Temp\\Plan ? - image.png') {
  const program = join(folder, 'retouche.exe');
  await writeFile(program, `#!/bin/sh\n${script}`);
  await chmod(program, 0o755);
  const bytes = await editExternally(name, new TextEncoder().encode('avant'), program, new AbortController().signal);
  return bytes && new TextDecoder().decode(bytes);
}
const leftBehind = async () => (await readdir(join(folder, 'ostrel-pdf-images'))).length;

testWith.scripts('what a program saves comes back, and no copy stays', async () => {
  expect(await edit('basename "$1" > "$1"')).toBe('Plan _ - image.png\n');
  expect(await leftBehind()).toBe(0);
});

testWith.scripts('a program that hands the file on may save it later', async () => {
  expect(await edit('(sleep 0.3; echo après > "$1") &')).toBe('après\n');
});

test('a program that is missing is named', async () => {
  const missing = editExternally('a.png', new Uint8Array(), join(folder, 'absent.exe'), new AbortController().signal);
  await expect(missing).rejects.toThrow(/^Programme introuvable : .*absent\.exe/);
  expect(await leftBehind()).toBe(0);
});
