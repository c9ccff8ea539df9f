import { execFileSync } from 'node:child_process';
import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import { temporaryFolder, temporaryProfile } from '../../../../../test/temporaryFolder';
import { runWindowsTool } from '../../../../../test/windowsTool';
import { convertOffice } from '../../../conversions/convertOffice';
import type { RunTool } from '../../runTool';

temporaryProfile();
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

  vi.stubEnv('TEMP', folder);
  onTestFinished(() => void vi.unstubAllEnvs());
  const stopped = new AbortController();
  /** Only the user ends it. */
  const runTool: RunTool = (command, args, options) => runWindowsTool(command, args, { ...options, timeout: 0 });
  const run = convertOffice(
    [{ name: 'a.docx', bytes: Buffer.from('a') }],
    { comments: false, properties: false, bookmarks: 'none' },
    { runTool, signal: stopped.signal },
  );
  const numberOf = () =>
    readdirSync(folder, { recursive: true, encoding: 'utf8' })
      .filter(name => name.endsWith('.process'))
      .map(name => /^(\d+)\s/.exec(readFileSync(join(folder, name), 'utf8'))?.[1])[0];
  const word = Number(await Promise.race([run, vi.waitUntil(numberOf)]));
  expect(isRunning(word)).toBe(true);
  stopped.abort();
  await expect(run).rejects.toThrow();
  await vi.waitUntil(() => !isRunning(word));
});
