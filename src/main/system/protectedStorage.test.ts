import { randomBytes } from 'node:crypto';
import { expect, test } from 'vitest';
import { linuxDesktop } from '../../../test/linuxDesktop';
import { createProtectedStorage, keyProtection } from './protectedStorage';

const storageWith = (key: Buffer) => createProtectedStorage(keyProtection(async () => key));
const flipped = (form: string, at: number) => {
  const bytes = Buffer.from(form, 'base64');
  bytes[at] = (bytes.at(at) ?? 0) ^ 1;
  return bytes.toString('base64');
};

test('a secret is read again with the same key only, and whole', async () => {
  const storage = storageWith(randomBytes(32));
  const form = await storage.protect('clé « été »');
  if (!form) throw new Error('not protected');
  expect(await storage.read(form)).toBe('clé « été »');
  expect(await storage.protect('clé « été »')).not.toBe(form);

  const refused = 'Le mot de passe enregistré ne peut pas être relu sur ce poste : saisissez-le de nouveau.';
  for (const damaged of [flipped(form, 0), flipped(form, 20), flipped(form, 30), form.slice(0, 24), '', 'été']) {
    await expect(storage.read(damaged)).rejects.toThrow(refused);
  }
  await expect(storageWith(randomBytes(32)).read(form)).rejects.toThrow(refused);
});

test.runIf(process.platform === 'linux')(
  'the keyring of the desktop keeps the key from session to session',
  async () => {
    const { logIn } = linuxDesktop();
    const storage = createProtectedStorage();
    const logOut = await logIn('password');
    const forms = await Promise.all(['a', 'b'].map(storage.protect));
    await logOut();

    const logOutLocked = await logIn();
    // There is no screen to unlock the keyring on.
    expect(await storage.protect('c')).toBeNull();
    await logOutLocked();
    expect(await storage.protect('c')).toBeNull();

    await logIn('password');
    expect(await Promise.all(forms.map(form => storage.read(form ?? '')))).toEqual(['a', 'b']);
    expect(await storage.isAvailable()).toBe(true);
  },
);

test.runIf(process.platform === 'win32')('Windows protects secrets of any length', async () => {
  const storage = createProtectedStorage();
  for (const secret of ['', 'clé « été »', 'x'.repeat(5000)]) {
    expect(await storage.read((await storage.protect(secret)) ?? '')).toBe(secret);
  }
  await expect(storage.read('été')).rejects.toThrow('saisissez-le de nouveau');
});
