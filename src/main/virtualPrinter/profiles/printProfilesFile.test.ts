import { randomBytes } from 'node:crypto';
import { readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { temporaryFolder } from '../../../../test/temporaryFolder';
import { ALL_PERMISSIONS } from '../../../core/pdf/encryption/permissions';
import { DEFAULT_PROFILE, type PrintProfile } from '../../../core/printProfiles/printProfile';
import { createProtectedStorage, keyProtection } from '../../system/protectedStorage';
import { createPrintProfilesFile } from './printProfilesFile';

const unreadable = 'Le mot de passe enregistré ne peut pas être relu sur ce poste';

/** A user's profile folder, over starts of the program. */
function playUser() {
  const folder = temporaryFolder();
  const path = join(folder, 'profils-impression.json');
  const key = randomBytes(32);
  const start = (readKey = async () => key) =>
    createPrintProfilesFile(folder, createProtectedStorage(keyProtection(readKey)));
  return {
    folder,
    path,
    start,
    startLocked: () => start(() => Promise.reject(new Error('locked'))),
    text: () => readFileSync(path, 'utf8'),
  };
}

const security = {
  userPassword: 'ouvrir',
  ownerPassword: '',
  permissions: { ...ALL_PERMISSIONS, accessibility: false },
  algorithm: 'AES-256' as const,
};
const signature = {
  certificate: { kind: 'file' as const, path: '/moi.p12', password: 'code', name: 'moi.p12' },
  reason: '',
  location: '',
  timestamp: false,
};
const secret: PrintProfile = { ...DEFAULT_PROFILE, id: 'secret', name: 'Secret', security, signature };

async function storedSecret(file: ReturnType<typeof createPrintProfilesFile>) {
  const { profiles } = await file.loadPrintProfiles();
  const profile = profiles.find(({ id }) => id === 'secret');
  if (!profile) throw new Error('gone');
  return profile;
}

test('pages get stand-ins for passwords, which the core alone can read again', async () => {
  const user = playUser();
  const file = user.start();
  await file.savePrintProfiles({ profiles: [secret], defaultId: 'secret' });
  const loaded = await storedSecret(file);
  for (const shown of [JSON.stringify(loaded), user.text()]) expect(shown).not.toMatch(/ouvrir|code/);
  expect(loaded.security?.userPassword).toBeTruthy();
  expect(await file.withPasswords(loaded)).toEqual(secret);

  // What is saved without a new password keeps the stored form: copied, renamed, after another start, and while the
  // keyring is locked.
  const locked = user.startLocked();
  const again = await storedSecret(locked);
  const copy = { ...again, id: 'copie', name: 'Copie' };
  await locked.savePrintProfiles({ profiles: [again, copy], defaultId: 'copie' });
  await expect(locked.withPasswords(copy)).rejects.toThrow(unreadable);
  const { profiles, defaultId } = await user.start().loadPrintProfiles();
  expect(defaultId).toBe('copie');
  const reopened = user.start();
  await reopened.loadPrintProfiles();
  expect(profiles.map(({ name }) => name)).toEqual(['Secret', 'Copie']);
  expect(await reopened.withPasswords(await storedSecret(reopened))).toEqual(secret);
});

test('a password that can’t be protected is for one print, and nothing is saved', async () => {
  const user = playUser();
  const file = user.startLocked();
  await expect(file.savePrintProfiles({ profiles: [secret], defaultId: '' })).rejects.toThrow('Profil « Secret » :');
  expect(readdirSync(user.folder)).toEqual([]);
  expect(await file.withPasswords(secret)).toEqual(secret);
  expect(await file.passwordsStored()).toBe(false);
});

test('a profile that was edited by hand or comes from another account never makes an open PDF', async () => {
  const user = playUser();
  await user.start().savePrintProfiles({ profiles: [secret], defaultId: 'secret' });
  const stored = JSON.parse(user.text());
  const [{ security }] = stored.profiles;
  const edited = [
    { ...security, userPassword: 'ouvrir', userPasswordEnc: undefined },
    { ...security, userPasswordEnc: 5 },
    { userPasswordEnc: 'AAAA' },
  ];
  for (const security of edited) {
    writeFileSync(user.path, JSON.stringify({ ...stored, profiles: [{ ...stored.profiles[0], security }] }));
    const file = user.start();
    await expect(file.withPasswords(await storedSecret(file))).rejects.toThrow(unreadable);
  }
  writeFileSync(user.path, JSON.stringify(stored));
  const elsewhere = user.start(async () => randomBytes(32));
  await expect(elsewhere.withPasswords(await storedSecret(elsewhere))).rejects.toThrow(unreadable);
});

test('a damaged file gives the built-in profiles, and stays beside the one that is saved next', async () => {
  const user = playUser();
  for (const content of [undefined, '{"profiles": [', '[]', '{"profiles":[]}']) {
    if (content) writeFileSync(user.path, content);
    const { profiles, defaultId } = await user.start().loadPrintProfiles();
    expect([defaultId, ...profiles.map(({ id }) => id)]).toEqual([
      'standard',
      'standard',
      'facture',
      'rapport',
      'plan',
    ]);
  }
  writeFileSync(user.path, '{"profiles": [{"name": "Le mien"');
  const file = user.start();
  await file.savePrintProfiles(await file.loadPrintProfiles());
  expect(readFileSync(`${user.path}.illisible`, 'utf8')).toContain('Le mien');
  expect(JSON.parse(user.text())).toMatchObject({ version: 1, defaultId: 'standard' });
});

test('each profile has an id of its own, and one of them is the default', async () => {
  const user = playUser();
  writeFileSync(user.path, JSON.stringify({ defaultId: 'gone', profiles: [{ id: 'a' }, { id: 'a' }, { id: 'a' }] }));
  const { profiles, defaultId } = await user.start().loadPrintProfiles();
  expect([defaultId, ...profiles.map(({ id }) => id)]).toEqual(['a', 'a', 'a-1', 'a-2']);
});
