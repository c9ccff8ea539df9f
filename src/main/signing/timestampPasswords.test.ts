import { randomBytes } from 'node:crypto';
import { expect, test } from 'vitest';
import { FakeDialogs } from '../../../test/fakeShell';
import type { Caller } from '../shell/serve';
import { createProtectedStorage, keyProtection } from '../system/protectedStorage';
import { timestampPasswords } from './timestampPasswords';

const key = randomBytes(32);
const storage = createProtectedStorage(keyProtection(async () => key));

test('a stored password reaches only the server for which it was typed', async () => {
  const dialogs = new FakeDialogs();
  const { handlers, read } = timestampPasswords(storage, dialogs);
  const form = String(await handlers.protectSecret?.({} as Caller, 'sésame', 'http://tsa.fr/a'));
  expect(await read(form, ' https://TSA.fr/b ', null)).toBe('sésame');
  for (const url of ['http://tsa.fr.tiers.org/', 'http://tsa.fr@tiers.org/', 'http://tsa.fr:81/', 'tsa.fr'])
    expect(await read(form, url, null), url).toBe(undefined);
  expect(await read('abîmé', 'http://tsa.fr/', null)).toBe(undefined);
  expect(dialogs.boxes).toEqual([]);
});

test('for one of earlier versions its user names the server, once', async () => {
  const dialogs = new FakeDialogs();
  const { read } = timestampPasswords(storage, dialogs);
  const form = String(await storage.protect('123'));
  expect(await read(form, 'http://tiers.org/', null)).toBe(undefined);
  dialogs.presses.push('Envoyer');
  for (const path of ['a', 'b']) expect(await read(form, `http://tsa.fr/${path}`, null)).toBe('123');
  expect(dialogs.boxes.map(({ message }) => message)).toEqual([
    expect.stringContaining('à tiers.org'),
    expect.stringContaining('à tsa.fr'),
  ]);
});
