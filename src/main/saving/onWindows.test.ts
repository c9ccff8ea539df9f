import { execFileSync } from 'node:child_process';
import { mkdirSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { describe, expect, test } from 'vitest';
import { holdFile } from '../../../test/holdFile';
import { temporaryFolder } from '../../../test/temporaryFolder';
import { readPdf } from '../files/readPdf';
import { writeSafely } from './safeWrite';

describe.runIf(process.platform === 'win32')('on Windows', () => {
  function play(folder = temporaryFolder()) {
    const path = join(folder, 'acte.pdf');
    writeFileSync(path, 'former');
    const options = { backupDir: join(folder, 'copies'), sleep: async () => {} };
    return {
      path,
      write: () =>
        writeSafely(path, [Buffer.from('new')], options).then(
          ({ attempts, inPlace }) => ({ attempts, inPlace }),
          error => error.message,
        ),
      present: () => [readFileSync(path, 'utf8'), readdirSync(folder).filter(name => name.startsWith('~'))],
    };
  }

  test('a file that is replaced stays hidden', async () => {
    const { path, write, present } = play();
    execFileSync('attrib', ['+h', path]);
    expect(await write()).toEqual({ attempts: 1, inPlace: false });
    expect(present()).toEqual(['new', []]);
    expect(execFileSync('attrib', [path], { encoding: 'utf8' })).toMatch(/^A? +H/);
  });

  test.each([
    ['nothing', 0, 'locked (EPERM, replace)', 'former'],
    ['reading', 1, 'locked (EPERM, replace)', 'former'],
    ['reading and writing', 3, { attempts: 9, inPlace: true }, 'new'],
  ])(
    'of a file that another program holds, and shares for %s, nothing is lost',
    async (_what, sharing, outcome, content) => {
      const { path, write, present } = play();
      const release = await holdFile(path, sharing);
      expect(await write()).toEqual(outcome);
      release();
      expect(present()).toEqual([content, []]);
    },
  );

  test('a path above 260 letters is as good as any', async () => {
    const folder = join(temporaryFolder(), ...Array(3).fill('Délibérations du conseil '.repeat(4).trim()));
    mkdirSync(folder, { recursive: true });
    const { path, write } = play(folder);
    expect(await write()).toEqual({ attempts: 1, inPlace: false });
    expect(String((await readPdf(path)).bytes)).toBe('new');
  });
});
