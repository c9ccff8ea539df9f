import { readdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { temporaryFolder } from '../../../test/temporaryFolder';
import { systemFiles } from './fileOps';
import { discard, removeLeftovers, tempName } from './temporaryFiles';
import { codedError } from './writeError';

test('leftovers go, and nothing else', async () => {
  const folder = temporaryFolder();
  const [left, held, gone] = [tempName(), tempName(), tempName()].map(name => join(folder, name));
  const ownFiles = ['rapport.pdf', '~ostrel-notes.txt', 'copy ~ostrel-1a2b.tmp', '~ostrel-.tmp'];
  const paths = [left, ...ownFiles.map(name => join(folder, name)), held, gone] as string[];
  for (const path of paths) if (path !== gone) writeFileSync(path, '');
  const unplugged = join(folder, 'usb', tempName());
  const unlink = async (path: string) => {
    if (path === held) throw codedError('EBUSY', 'held');
    await systemFiles.unlink(path);
  };
  expect(await removeLeftovers([...paths, unplugged], { ...systemFiles, unlink })).toEqual([held, unplugged]);
  expect(
    readdirSync(folder)
      .map(name => join(folder, name))
      .sort(),
  ).toEqual(paths.filter(path => path !== left && path !== gone).sort());
});

test.each([
  [3, [150, 300, 450], []],
  [4, [150, 300, 450], ['x.tmp']],
])('a file that resists %i times', async (resists, expectedWaits, expectedRegister) => {
  const register = new Set(['x.tmp']);
  const waits: number[] = [];
  let left = resists;
  await discard('x.tmp', {
    ops: {
      ...systemFiles,
      async unlink() {
        if (left-- > 0) throw codedError('EBUSY', 'held');
      },
    },
    sleep: async ms => void waits.push(ms),
    registry: { remove: path => register.delete(path) },
  });
  expect([waits, [...register]]).toEqual([expectedWaits, expectedRegister]);
});
