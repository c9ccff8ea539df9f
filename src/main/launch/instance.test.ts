import { createHash } from 'node:crypto';
import { rmSync, writeFileSync } from 'node:fs';
import { connect } from 'node:net';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { temporaryFolder } from '../../../test/temporaryFolder';
import { takeInstance } from './instance';

test('of twenty launches at once one stays, and hears the arguments of all others', async () => {
  const profile = temporaryFolder();
  const names = Array.from({ length: 20 }, (_, number) => `/document ${number} é.pdf`);
  const instances = await Promise.all(names.map(name => takeInstance(profile, [name])));

  const first = instances.findIndex(instance => instance);
  const heard: string[] = [];
  instances[first]?.onLaunch(args => heard.push(...args));
  expect(instances.filter(instance => instance)).toHaveLength(1);
  expect(heard.sort()).toEqual(names.toSpliced(first, 1).sort());

  expect(await takeInstance(profile, ['/x.pdf'.padStart(2_000_000, '/long')])).toBeNull();
  expect(heard.at(-1)).toHaveLength(2_000_000);
});

test('a core with another key is told nothing', async () => {
  const profile = temporaryFolder();
  const running = await takeInstance(profile, []);
  const heard: string[][] = [];
  running?.onLaunch(args => heard.push(args));
  rmSync(join(profile, 'instance.key'));
  await expect(takeInstance(profile, ['/secret.pdf'])).rejects.toThrow('ne répond pas');
  expect(heard).toEqual([]);
});

test.runIf(process.platform === 'linux')('a stranger is cut off before he fills the memory', async () => {
  const profile = temporaryFolder();
  await takeInstance(profile, []);
  const socket = connect(`\0ostrel-${createHash('sha256').update(profile).digest('hex').slice(0, 32)}`);
  socket.on('error', () => {});
  socket.write('x'.repeat(4_000_000));
  await new Promise(resolve => socket.on('close', resolve));
});

test('a profile that cannot be made is named', async () => {
  const file = join(temporaryFolder(), 'fichier');
  writeFileSync(file, '');
  await expect(takeInstance(file, [])).rejects.toThrow(`ne peut pas écrire dans son dossier « ${file} »`);
});
