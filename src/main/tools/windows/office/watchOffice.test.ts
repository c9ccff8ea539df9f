import { execFileSync } from 'node:child_process';
import { existsSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import { temporaryFolder } from '../../../../../test/temporaryFolder';
import { runWindowsTool } from '../../../../../test/windowsTool';

const CLASSES = 'HKLM\\Software\\Classes';
const KIND = '{6D1C2F0A-52C4-4B52-9C1B-1F0E4B0C7A11}';

const isRunning = (id: number) => {
  try {
    return process.kill(id, 0);
  } catch {
    return false;
  }
};

// Not where a Word may be registered.
test.runIf(process.env.LINUX_PROGRAMS)('Word, unseen, ends with the conversion that its user stops', async () => {
  const folder = temporaryFolder();
  const program = join(folder, 'word.exe');
  const source = join(import.meta.dirname, 'officeProgram.c');
  execFileSync('x86_64-w64-mingw32-gcc', [source, '-s', '-o', program, '-lole32', '-loleaut32', '-luuid']);
  for (const [key, part, value] of [
    ['Word.Application', 'CLSID', KIND],
    [`CLSID\\${KIND}`, 'LocalServer32', program],
  ] as const) {
    execFileSync('reg', ['add', `${CLASSES}\\${key}\\${part}`, '/ve', '/d', value, '/f']);
    onTestFinished(() => void execFileSync('reg', ['delete', `${CLASSES}\\${key}`, '/f']));
  }

  const input = join(folder, 'a.docx');
  const stopped = new AbortController();
  const args = ['--type', 'word', '--entree', input, '--sortie', join(folder, 'a.pdf')];
  const run = runWindowsTool('office-pdf', args, { signal: stopped.signal });
  const file = `${input}.process`;
  await Promise.race([run, vi.waitUntil(() => existsSync(file) && readFileSync(file, 'utf8').endsWith('\n'))]);
  const word = Number(readFileSync(file, 'utf8'));
  expect(isRunning(word)).toBe(true);
  stopped.abort();
  await expect(run).rejects.toThrow();
  await vi.waitUntil(() => !isRunning(word));
});
