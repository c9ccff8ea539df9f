import { randomBytes } from 'node:crypto';
import { once } from 'node:events';
import { chmodSync, statSync, writeFileSync } from 'node:fs';
import { connect, createServer } from 'node:net';
import { join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import { temporaryFolder } from '../../../test/temporaryFolder';
import { enterCore, lastEntry } from './coreEntries';
import { addressOf, takeInstance } from './instance';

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

test('a stranger who takes the name of a core that has ended learns nothing, and keeps no other from starting', async () => {
  const profile = temporaryFolder();
  const key = randomBytes(32);
  // Its number belongs to a program of this user now.
  enterCore(profile, { number: 7, pid: process.pid, key });
  const heard: string[] = [];
  const stranger = createServer(socket => {
    socket.setEncoding('utf8').on('data', text => heard.push(String(text)));
    socket.on('error', () => {}).write(`${'0'.repeat(64)} ${'0'.repeat(64)}\n`);
  });
  await once(stranger.listen(addressOf(key)), 'listening');
  onTestFinished(() => void stranger.close());

  const instance = await takeInstance(profile, ['/secret.pdf']);
  expect(instance).not.toBeNull();
  expect(heard.join('')).not.toContain('secret');
  expect(await takeInstance(profile, ['/b.pdf'])).toBeNull();
});

test('a launch that was slow to find no core does not take the profile of a newer one', async () => {
  const profile = temporaryFolder();
  const { number } = await lastEntry(profile);
  // A core of this number has come and gone, and the next one has removed its entry.
  expect(enterCore(profile, { number: number + 2, pid: process.pid, key: randomBytes(32) })).toBe(true);
  const slow = { pid: process.pid, key: randomBytes(32) };
  expect(enterCore(profile, { ...slow, number: number + 1 })).toBe(false);
});

test('an ending core knows that the program has been started again', async () => {
  const profile = temporaryFolder();
  const instance = await takeInstance(profile, []);
  instance?.end();
  // It waits until this process has ended.
  void takeInstance(profile, []);
  await vi.waitUntil(() => instance?.awaited.aborted);
});

test.runIf(process.platform === 'linux')('a stranger is cut off before he fills the memory', async () => {
  const profile = temporaryFolder();
  await takeInstance(profile, []);
  const { key = Buffer.of() } = await lastEntry(profile);
  const socket = connect(addressOf(key));
  socket.on('error', () => {});
  socket.write('x'.repeat(4_000_000));
  await new Promise(resolve => socket.on('close', resolve));
});

test.skipIf(process.platform === 'win32')('a profile that others could read is closed to them', async () => {
  const profile = temporaryFolder();
  chmodSync(profile, 0o755);
  await takeInstance(profile, []);
  expect(statSync(profile).mode & 0o777).toBe(0o700);
});

test('a profile that cannot be made is named', async () => {
  const file = join(temporaryFolder(), 'fichier');
  writeFileSync(file, '');
  await expect(takeInstance(file, [])).rejects.toThrow(`ne peut pas écrire dans son dossier « ${file} »`);
});
