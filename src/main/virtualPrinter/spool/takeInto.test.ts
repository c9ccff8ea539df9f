import { spawnSync } from 'node:child_process';
import {
  existsSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  rmSync,
  symlinkSync,
  writeFileSync,
} from 'node:fs';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { temporaryFolder, temporaryProfile } from '../../../../test/temporaryFolder';
import { lookAtPrint } from './lookAtPrint';
import { takeInto } from './takeInto';

temporaryProfile();

const OTHER_DISK = '/dev/shm';

test.runIf(process.platform === 'linux' && existsSync(OTHER_DISK))(
  'what is no file is never taken for a print, nor waited for',
  async () => {
    const otherDisk = mkdtempSync(join(OTHER_DISK, 'ostrel-test-'));
    onTestFinished(() => rmSync(otherDisk, { recursive: true }));
    const [spool, inbox] = [temporaryFolder(), temporaryFolder()];
    const own = join(temporaryFolder(), 'Salaires.pdf');
    writeFileSync(own, '%PDF-%%EOF');
    const things = [
      () => symlinkSync(own, join(spool, 'x.pdf')),
      () => spawnSync('mkfifo', [join(spool, 'x.pdf')]),
      () => mkdirSync(join(spool, 'x.pdf')),
    ];
    for (const folder of [inbox, otherDisk]) {
      for (const make of things) {
        make();
        expect(await lookAtPrint(join(spool, 'x.pdf'), 10)).toMatchObject({ isWhole: false });
        await expect(takeInto(folder, join(spool, 'x.pdf'), 'x.pdf')).rejects.toThrow();
        expect(readdirSync(folder)).toEqual([]);
        rmSync(join(spool, 'x.pdf'), { recursive: true, force: true });
      }
      writeFileSync(join(spool, 'x.pdf'), 'lettre');
      const taken = await takeInto(folder, join(spool, 'x.pdf'), 'x.pdf');
      expect([readFileSync(taken, 'latin1'), readdirSync(spool)]).toEqual(['lettre', []]);
    }
    expect(readFileSync(own, 'latin1')).toBe('%PDF-%%EOF');
  },
);
