import { afterEach, expect, test } from 'vitest';
import { changeTimestampSettings, loadTimestampSettings } from '../../../state/signing/signatureOptions';
import { saveServer } from './saveServer';

afterEach(() => localStorage.clear());

const typed = { name: '', url: 'https://horodatage.test/tsa', username: '', password: '' };
const protect = async (secret: string) => `protected ${[...secret].reverse().join('')}`;
const stored = (id: string) => loadTimestampSettings().servers.find(server => server.id === id);

test.each([
  [{ url: 'https:// ' }, 'Adresse attendue'],
  [{ url: 'ftp://horodatage.test' }, 'Adresse attendue'],
  [{ url: 'https://mairie:sésame@horodatage.test' }, 'pas dans l’adresse'],
  [{ name: ' DIGICERT ' }, 'porte déjà ce nom'],
  [{ username: 'mairie', password: 'sésame' }, 'ne peut pas chiffrer'],
])('a server with %j is refused, and nothing is stored', async (fields, message) => {
  await expect(saveServer(undefined, { ...typed, ...fields }, async () => null)).rejects.toThrow(message);
  expect(localStorage).toHaveLength(0);
});

test('a server keeps its password until its account goes, and its place beside those of other tabs', async () => {
  await saveServer(undefined, { ...typed, username: 'mairie', password: 'sésame' }, protect);
  const added = loadTimestampSettings().servers.at(-1);
  if (!added) throw new Error('no server');
  expect(added).toMatchObject({ name: 'horodatage.test', secret: 'protected emasés' });
  expect(JSON.stringify({ ...localStorage })).not.toContain('sésame');

  changeTimestampSettings(settings => ({
    ...settings,
    servers: [...settings.servers, { id: 'other', name: 'Autre', url: 'http://autre.test' }],
  }));
  await saveServer(added, { ...typed, name: 'Préfecture', username: 'maire' }, protect);
  expect(stored(added.id)).toMatchObject({ name: 'Préfecture', username: 'maire', secret: 'protected emasés' });
  await saveServer(added, { ...typed, name: 'Préfecture' }, protect);
  expect(stored(added.id)).toEqual({ id: added.id, name: 'Préfecture', url: typed.url });
  expect(loadTimestampSettings().servers.map(({ id }) => id)).toEqual([
    ...['digicert', 'sectigo', 'globalsign', 'certum'],
    ...[added.id, 'other'],
  ]);
});

test('a password never goes to another server than the one it was given for', async () => {
  await saveServer(undefined, { ...typed, username: 'mairie', password: 'sésame' }, protect);
  const added = loadTimestampSettings().servers.at(-1);
  const moveTo = async (url: string) => {
    await saveServer(added, { ...typed, username: 'mairie', url }, protect);
    return stored(added?.id ?? '')?.secret;
  };
  expect(await moveTo('https://Horodatage.test/nouveau')).toBe('protected emasés');
  expect(await moveTo('https://ailleurs.test/tsa')).toBeUndefined();
});
