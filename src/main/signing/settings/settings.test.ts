import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { pathToFileURL } from 'node:url';
import { expect, test } from 'vitest';
import { FakeShell } from '../../../../test/fakeShell';
import { startServer } from '../../../../test/localServer';
import { temporaryFolder } from '../../../../test/temporaryFolder';
import { signingMembers } from '../../../bridge/signing';
import { settingsFile } from '../../../core/protectionSettings/protectionSettings';
import { serve } from '../../shell/serve';
import { pfxIdentity } from '../keys/pfxIdentity';
import { createSelfSignedCertificate } from '../keys/selfSigned';
import type { CoreServices } from '../thread/coreServices';
import { createOperations } from '../thread/operations';
import type { CallOperation } from '../thread/startSigningThread';
import { trustStore } from '../trustStore';
import { fetchSettings } from './fetchSettings';
import { settingsHandlers } from './settingsHandlers';

async function person(name: string) {
  const request = { name, organization: '', email: `${name}@mairie.fr`, years: 1, password: 'secret' };
  const p12 = await createSelfSignedCertificate(request);
  const { der } = (await pfxIdentity(p12, 'secret')).certificate;
  return { source: { p12, password: 'secret' }, der };
}
const people = Promise.all(['Admin', 'Zoé', 'Inconnu'].map(person));

/** A workstation that trusts the administrator, and a page of it. */
async function workstation() {
  const [admin, zoe, stranger] = (await people) as [Person, Person, Person];
  const profile = temporaryFolder();
  const trust = trustStore(join(profile, 'identites.json'));
  trust.add([admin.der], false);
  const shell = new FakeShell();
  const operations = createOperations({} as CoreServices);
  const call = (async (name: keyof typeof operations, ...values: never[]) =>
    (operations[name] as (...values: never[]) => unknown)(...values)) as CallOperation;
  serve(shell, signingMembers, settingsHandlers({ profile, dialogs: shell.dialogs, trust, call }));
  const page = shell.createView();
  const ask = (name: string, ...values: unknown[]): Promise<unknown> => shell.ask(page, name, ...values);
  const approved = [
    { der: Buffer.from(zoe.der).toString('base64'), root: true },
    { der: 'AAAA', root: false },
  ];
  const plain = new TextEncoder().encode(settingsFile({ approved }));
  const signedBy = async ({ source }: Person) => (await ask('signSettings', plain, source)) as Uint8Array;
  return { ...shell.dialogs, ask, trust, plain, signedBy, admin, stranger };
}
type Person = Awaited<ReturnType<typeof person>>;

/** One letter of the signed settings is another. */
function changed(file: Uint8Array) {
  const { payload, ...rest } = JSON.parse(new TextDecoder().decode(file));
  const json = Buffer.from(payload, 'base64').toString().replace('"root": true', '"root": truE');
  return new TextEncoder().encode(JSON.stringify({ ...rest, payload: Buffer.from(json).toString('base64') }));
}

test('the file of an administrator works unattended; no other makes anybody trusted without a question', async () => {
  const { ask, trust, boxes, presses, plain, signedBy, admin, stranger } = await workstation();
  let served: Uint8Array = await signedBy(admin);
  const { address } = await startServer((_, response) => response.end(served));
  const check = async () => {
    const file = await ask('fetchSettings', address);
    return { file, read: await ask('readSettings', file) };
  };

  await expect(check()).rejects.toThrow('vous n’avez pas autorisé cette adresse');
  presses.push('Autoriser');
  const good = await check();
  expect(good.read).toMatchObject({
    json: new TextDecoder().decode(plain),
    signature: { name: 'Admin', email: 'Admin@mairie.fr', valid: true, approved: true },
  });
  expect(boxes).toHaveLength(2);

  const asked = async (file: unknown) => {
    const before = boxes.length;
    const added = await ask('trustSettings', file);
    return { added, questions: boxes.length - before };
  };
  // A page that a document has taken over could have any file that the administrator has ever signed.
  served = await signedBy(stranger);
  const strange = await check();
  expect(strange.read).toMatchObject({ signature: { name: 'Inconnu', valid: true, approved: false } });
  expect(await asked(strange.file)).toEqual({ added: 0, questions: 1 });
  expect(await asked(good.file)).toEqual({ added: 0, questions: 1 });

  served = changed(await signedBy(admin));
  const altered = await check();
  expect(altered.read).toMatchObject({ signature: { name: 'Admin', valid: false, approved: true } });
  expect(await asked(altered.file)).toEqual({ added: 0, questions: 0 });
  served = plain;
  const unsigned = await check();
  expect(unsigned.read).toMatchObject({ signature: null });
  expect(await asked(unsigned.file)).toEqual({ added: 0, questions: 1 });

  served = await signedBy(admin);
  expect(await asked((await check()).file)).toEqual({ added: 1, questions: 0 });
  expect(trust.list()).toMatchObject([{ name: 'Admin' }, { name: 'Zoé', root: true }]);
});

test('a file with a byte order mark is read, and one that is damaged says how', async () => {
  const { ask, signedBy, admin } = await workstation();
  const read = (file: string | Uint8Array) => ask('readSettings', Buffer.from(file));
  expect(await read('\ufeff[1]')).toEqual({ json: '[1]', signature: null });
  const signed = JSON.parse(new TextDecoder().decode(await signedBy(admin)));
  await expect(read('x')).rejects.toThrow('JSON illisible');
  await expect(read(JSON.stringify({ ...signed, payload: undefined }))).rejects.toThrow('signé incomplet');
  await expect(read(JSON.stringify({ ...signed, signature: 'AAAA' }))).rejects.toThrow();
});

test('what a server or a share can do wrong is told, and ends soon', async () => {
  const large = Buffer.alloc(6_000_000, 32);
  const { address } = await startServer(({ url }, response) => {
    if (url === '/perdu') response.writeHead(404).end();
    else if (url === '/gros') response.end(large);
    else if (url === '/ailleurs') response.writeHead(302, { Location: '/ici' }).end();
    else if (url === '/ici') response.end('ici');
  });
  const folder = temporaryFolder();
  const [small, big] = ['petit.json', 'gros.json'].map(name => join(folder, name)) as [string, string];
  writeFileSync(small, 'partage');
  writeFileSync(big, large);

  const got = async (place: string) => Buffer.from(await fetchSettings(place)).toString();
  expect([await got(`${address}/ailleurs`), await got(small), await got(` ${pathToFileURL(small)} `)]).toEqual([
    'ici',
    'partage',
    'partage',
  ]);
  const failures: [place: string, reason: string][] = [
    [`${address}/perdu`, 'le serveur répond 404'],
    [`${address}/gros`, 'trop gros (5 Mo au plus)'],
    [big, 'trop gros (5 Mo au plus)'],
    [folder, 'ne peut pas être lu'],
    [join(folder, 'absent.json'), 'introuvable'],
    ['ftp://mairie.fr/x.json', 'adresse non prise en charge'],
    ['mairie.fr/x.json', 'adresse non prise en charge'],
    [' ', 'adresse des paramètres vide'],
  ];
  for (const [place, reason] of failures) await expect(fetchSettings(place)).rejects.toThrow(reason);
  await expect(fetchSettings(`${address}/muet`, 50)).rejects.toThrow('injoignable (délai dépassé)');
});
