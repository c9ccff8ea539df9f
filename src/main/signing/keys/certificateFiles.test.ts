import { execFileSync } from 'node:child_process';
import { createPrivateKey, generateKeyPairSync, verify } from 'node:crypto';
import { mkdirSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import { modernPfx, oldPfx } from '../../../../test/fixtures/certificateFiles';
import { temporaryFolder } from '../../../../test/temporaryFolder';
import { certificateInfo } from '../certificates/certificateInfo';
import { changePfxPassword } from './changePfxPassword';
import { pfxIdentity } from './pfxIdentity';
import { readPfx } from './readPfx';
import { repasswordPfx } from './repassword';
import { createSelfSignedCertificate } from './selfSigned';
import { writePfx } from './writePfx';

const owner = { name: ' Łukasz Müller ', organization: 'Mairie', email: 'l@mairie.example', years: 30 };

test.each([
  ['today', modernPfx],
  ['once by Windows', oldPfx],
])('a certificate file as it is written %s gives its owner, who signs', async (_when, file) => {
  const identity = await pfxIdentity(file(), 'clé');
  expect(certificateInfo(identity.certificate)).toMatchObject({ name: 'Élodie Martin', selfSigned: true });
  const data = Buffer.from('signé');
  expect(verify('sha256', data, identity.certificate.x509.publicKey, await identity.sign(data))).toBe(true);
  await expect(pfxIdentity(file(), 'cle')).rejects.toThrow('Mot de passe incorrect');
});

test('the signer is the one whose key is in the file, wherever he stands', async () => {
  const [other, signer] = await Promise.all([
    createSelfSignedCertificate({ ...owner, password: 'secret' }).then(file => readPfx(file, 'secret')),
    readPfx(modernPfx(), 'clé'),
  ]);
  const certificates = [...other.certificates, ...signer.certificates];
  const write = (content: Parameters<typeof writePfx>[0]) => pfxIdentity(writePfx(content, ''), '');
  const { chain } = await write({ keys: signer.keys, certificates });
  expect(chain.map(({ der }) => der)).toEqual([...signer.certificates, ...other.certificates].map(({ der }) => der));

  const { privateKey: stranger } = generateKeyPairSync('ec', { namedCurve: 'P-256' });
  await expect(write({ keys: [stranger], certificates })).rejects.toThrow('ne correspond à la clé privée');
  await expect(write({ keys: [], certificates })).rejects.toThrow('pas de clé privée');
  await expect(write({ keys: signer.keys, certificates: [] })).rejects.toThrow('Aucun certificat trouvé');
});

test('of several owners, one whose certificate is still good signs', async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2010-01-01') });
  onTestFinished(() => void vi.useRealTimers());
  const old = await readPfx(await createSelfSignedCertificate({ ...owner, years: 1, password: 'secret' }), 'secret');
  vi.useRealTimers();
  const current = await readPfx(modernPfx(), 'clé');
  const both = {
    keys: [...old.keys, ...current.keys],
    certificates: [...old.certificates, ...current.certificates],
  };
  const { certificate } = await pfxIdentity(writePfx(both, 'secret'), 'secret');
  expect(certificate.der).toEqual(current.certificates[0]?.der);
});

test('OpenSSL opens a self-signed certificate, and again under its new password', async () => {
  const made = await createSelfSignedCertificate({ ...owner, country: 'be', password: 'mot clé' });
  const renewed = await repasswordPfx(made, 'mot clé', 'été 2026');
  const path = join(temporaryFolder(), 'un.pfx');
  writeFileSync(path, renewed);
  const openssl = (args: string[], input = '') => execFileSync('openssl', args, { input, encoding: 'utf8' });
  const content = openssl(['pkcs12', '-in', path, '-passin', 'pass:été 2026', '-nodes']);
  expect(createPrivateKey(content).asymmetricKeyDetails?.modulusLength).toBe(2048);
  const text = openssl(['x509', '-noout', '-text', '-nameopt', 'utf8,sep_comma_plus'], content);
  expect(text).toContain('Subject: CN=Łukasz Müller,O=Mairie,emailAddress=l@mairie.example,C=BE');
  expect(text).toContain(`${new Date().getUTCFullYear() + 20} GMT`);
  expect(text).toMatch(/CA:FALSE.*Non Repudiation.*E-mail Protection.*email:l@mairie.example/s);
  expect(certificateInfo((await pfxIdentity(renewed, 'été 2026')).certificate).selfSigned).toBe(true);
  // Its own signature holds.
  writeFileSync(path, content);
  expect(openssl(['verify', '-check_ss_sig', '-CAfile', path, path])).toContain('OK');
});

test('a file gets another password, and the old one stays beside it; a wrong password changes nothing', async () => {
  const folder = temporaryFolder();
  const path = join(folder, 'maire.pfx');
  writeFileSync(path, modernPfx());
  const change = (password: string) => changePfxPassword(path, file => repasswordPfx(file, password, 'nouveau'));
  await expect(change('cle')).rejects.toThrow('Mot de passe actuel incorrect');
  expect(readdirSync(folder)).toEqual(['maire.pfx']);
  await change('clé');
  const { certificate } = await pfxIdentity(readFileSync(path), 'nouveau');
  expect(certificateInfo(certificate).name).toBe('Élodie Martin');
  expect(readFileSync(`${path}.ancien`)).toEqual(Buffer.from(modernPfx()));

  const blocked = join(folder, 'élu.pfx');
  writeFileSync(blocked, modernPfx());
  mkdirSync(`${blocked}.ancien`);
  await expect(changePfxPassword(blocked, async file => file.slice(1))).rejects.toThrow('« élu.pfx »');
  expect(readFileSync(blocked)).toEqual(Buffer.from(modernPfx()));
});

test.each([
  [{ name: ' ' }, 'Indiquez le nom'],
  [{ password: 'court' }, '6 caractères'],
  [{ country: 'FRA' }, 'deux lettres'],
])('no certificate is made for %o', async (fields, message) => {
  const request = { ...owner, password: 'secret', ...fields };
  await expect(createSelfSignedCertificate(request)).rejects.toThrow(message);
});
