/*
 * Plays the creation profiles against a fake IndexedDB and localStorage, and checks what
 * `finishCreated` makes of a PDF. The finishing itself is a mock, so a test decides what it
 * returns, or sees that it wasn't called. Storage and modules are reset before each test, and
 * `open` then imports the modules anew.
 */
import 'fake-indexeddb/auto';
import { beforeEach, expect, test, vi } from 'vitest';
import { handmade } from '../../../../../test/fixtures/handmade';
import type { CreationProfile } from '../../../../core/creationProfiles/profile';
import type { finishCreatedPdf } from '../../../pdf/batch/finishCreatedPdf';
import type { ActionWindow } from '../../../window/appWindow';

/**
 * Hoisted because `vi.mock` is moved above the imports, and its factory uses this mock.
 */
const finish = vi.hoisted(() => vi.fn<typeof finishCreatedPdf>());
vi.mock('../../../pdf/batch/finishCreatedPdf', () => ({ finishCreatedPdf: finish }));

const KEY = 'ostrel.profilsCreation';
/**
 * The name is the id in capitals, so `stored('c')` is called 'C'. `more` is spread last and can
 * replace what stands before it.
 */
const stored = (id: string, more: object = {}) => ({ id, name: id.toUpperCase(), author: 'Mairie', ...more });

beforeEach(async () => {
  vi.resetModules();
  finish.mockReset();
  localStorage.clear();
  indexedDB.deleteDatabase('quorvin-pdf');
});

/**
 * Imported within the test and not at the top: after `vi.resetModules()` this gives new modules,
 * without the session's choice or a list from the test before.
 */
const open = async () => ({
  ...(await import('../../../state/creationProfiles/profiles')),
  ...(await import('../../../state/creationProfiles/nextProfile')),
  ...(await import('../../files/incoming/finishCreated')),
});

test('profiles of earlier versions stay, without the damaged ones, and one more becomes the default', async () => {
  // Of the five entries 'a' and 'c' stay. Null and the one with nothing but an id fall out, and so
  // does 'standard', the id of the profile that is used when no other is left.
  const custom = [stored('a', { version: '3', security: 'x' }), null, { id: 'b' }, stored('standard'), stored('c')];
  localStorage.setItem(KEY, JSON.stringify({ custom, defaultId: 'c' }));
  const { loadProfiles, chosenProfile, keepProfile, deleteProfile, profileById, setSessionProfile } = await open();
  const store = await loadProfiles();
  expect(store.custom.map(({ id }) => id)).toEqual(['a', 'c']);
  // Whoever had a protection must not get open files.
  expect(store.custom[0]).toMatchObject({ author: 'Mairie', version: '1.7', security: { userPasswordEnc: '' } });
  expect((await chosenProfile()).id).toBe('c');

  // Keeping a profile replaces the one with the same id where it stands, and makes it the default,
  // here 'a' in place of 'c'. The old key then holds the default and no list any more.
  await keepProfile({ ...(store.custom[0] as CreationProfile), name: 'Autre' });
  expect((await loadProfiles()).custom.map(({ name }) => name)).toEqual(['Autre', 'C']);
  expect(JSON.parse(localStorage.getItem(KEY) ?? '')).toEqual({ defaultId: 'a' });

  // The session's choice goes before the default 'a'. Once 'c' is deleted, both the choice and a
  // look-up by its id fall back to 'a', and after 'a' to 'standard'.
  setSessionProfile('c');
  expect((await chosenProfile()).id).toBe('c');
  await deleteProfile(store.custom[1] as CreationProfile);
  expect([(await chosenProfile()).id, (await profileById('c')).id]).toEqual(['a', 'a']);
  await deleteProfile(store.custom[0] as CreationProfile);
  expect((await chosenProfile()).id).toBe('standard');
  setSessionProfile(null);
});

test('what is created gets its profile, or says what it lacks, and is never open where it was to be protected', async () => {
  const { finishCreated, lasting, setDefaultProfile } = await open();
  const action = lasting({} as ActionWindow);
  const made = { name: 'photo.pdf', bytes: handmade('A'), unsaved: true };
  expect(await finishCreated(action, made)).toEqual({ file: made, trouble: '' });

  setDefaultProfile('draft');
  // `toBe` checks for the very same bytes: what is marked as finished passes through, although a
  // default profile is set.
  expect((await finishCreated(action, { ...made, isFinished: true })).file.bytes).toBe(made.bytes);
  expect(finish).not.toHaveBeenCalled();

  const bytes = handmade('B');
  finish.mockResolvedValueOnce({ bytes, missing: [], password: 'clé' });
  expect((await finishCreated(action, made)).file).toEqual({ ...made, bytes, password: 'clé' });
  expect(finish.mock.calls[0]?.[2]).toMatchObject({ id: 'draft', images: 'screen' });

  // The missing points are joined into one notice, which goes with the file and names both the
  // file and the profile.
  finish.mockResolvedValueOnce({ bytes, missing: ['PDF/UA non déclaré', '1 image en couleur'] });
  expect((await finishCreated(action, made)).file.notice).toBe(
    '« photo.pdf », profil « Brouillon » : PDF/UA non déclaré ; 1 image en couleur.',
  );

  // A failure that is returned still gives the file, with the sentence both as its notice and as
  // `trouble`. One that is thrown, as further down, makes the whole call fail, so no file comes
  // out.
  finish.mockResolvedValueOnce({ bytes: made.bytes, missing: [], failure: 'plus de mémoire.' });
  const { file, trouble } = await finishCreated(action, made);
  expect(trouble).toBe('« photo.pdf » est créé sans le profil « Brouillon » : plus de mémoire.');
  expect(file).toEqual({ ...made, notice: trouble });

  finish.mockRejectedValueOnce(new Error('mot de passe illisible'));
  await expect(finishCreated(action, made)).rejects.toThrow('« photo.pdf » n’est pas créé : le profil « Brouillon »');
});

test.each([
  [{ signatures: 1 }, 'il est signé, et ses signatures ne vaudraient plus.'],
  [{ encrypted: true }, 'il a déjà sa propre protection.'],
])('a profile takes nothing from a PDF that was there before: %j', async (found, reason) => {
  const { finishCreated, finishIfCreated, lasting, setDefaultProfile } = await open();
  setDefaultProfile('draft');
  // `found` is spread last and replaces one neutral value, so each row differs from an unsigned,
  // unencrypted PDF in a single point.
  const signatureTargets = async () => ({ fields: [], certification: null, signatures: 0, encrypted: false, ...found });
  const action = lasting({ platform: { signing: { signatureTargets } } } as unknown as ActionWindow);
  const scan = { name: 'scan.pdf', bytes: handmade('A') };
  expect((await finishCreated(action, scan)).file).toEqual({
    ...scan,
    notice: `« scan.pdf » reste sans le profil « Brouillon » : ${reason}`,
  });
  // One that was only opened isn't even looked at.
  expect(await finishIfCreated(action, scan)).toEqual({ file: scan, trouble: '' });
  expect(finish).not.toHaveBeenCalled();
});
