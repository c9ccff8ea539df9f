import { execFileSync } from 'node:child_process';
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { beforeAll, expect, test } from 'vitest';
import { modernPfx } from '../../../../test/fixtures/certificateFiles';
import { richPdf } from '../../../../test/fixtures/richPdf';
import { temporaryFolder } from '../../../../test/temporaryFolder';
import type { CertificateRecipient } from '../../../core/pdf/encryption/certificateProtection';
import { ALL_PERMISSIONS } from '../../../core/pdf/encryption/permissions';
import { openedEncryption, openPdf } from '../../../core/pdf/openPdf';
import { encryptPdf } from '../../../core/protection/encryptDocument';
import { lockForPeople } from '../../../core/protection/people/lockForPeople';
import { unlockForPeople } from '../../../core/protection/people/unlockForPeople';
import { readPfx } from '../keys/readPfx';
import { createSelfSignedCertificate } from '../keys/selfSigned';
import { openEnvelope } from './openEnvelope';
import { readRecipientCertificate } from './recipientCertificate';
import { sealEnvelopes } from './sealEnvelopes';

const PASSWORD = 'secret';
type Name = 'Marie' | 'Paul' | 'Zoé' | 'Luc';
const files = {} as Record<Name, Uint8Array>;

beforeAll(async () => {
  const make = async (name: Name) => {
    const request = { name, organization: '', email: `${name}@mairie.example`, years: 1, password: PASSWORD };
    files[name] = await createSelfSignedCertificate(request);
  };
  await Promise.all((['Marie', 'Paul', 'Zoé', 'Luc'] as const).map(make));
});

const certificateOf = async (name: Name) => (await readPfx(files[name], PASSWORD)).certificates[0]?.der as Uint8Array;
async function recipient(name: Name): Promise<CertificateRecipient> {
  const der = await certificateOf(name);
  return readRecipientCertificate(der);
}
const unlock = (pdf: Uint8Array, name: Name, password = PASSWORD) =>
  unlockForPeople(pdf, envelopes => openEnvelope(envelopes, files[name], password));

test('each of three people opens a document with his own rights, and a fourth does not', async () => {
  const permissions = { ...ALL_PERMISSIONS, modifying: false };
  const recipients = [
    await recipient('Marie'),
    { ...(await recipient('Paul')), permissions: { ...permissions, printing: false } },
    await recipient('Zoé'),
  ];
  const seal = async (envelopes: Parameters<typeof sealEnvelopes>[0]) => {
    expect(envelopes.map(({ certificates }) => certificates.length)).toEqual([2, 1]);
    // Those that nobody can read stand in nobody's way, nor does one that holds something else.
    const [first = new Uint8Array(), ...rest] = sealEnvelopes(envelopes);
    const other = envelopes.map(envelope => ({ ...envelope, content: new Uint8Array(31) }));
    return [first.slice(0, 300), ...sealEnvelopes(other), first, ...rest];
  };
  const pdf = await encryptPdf(richPdf(), await lockForPeople({ recipients, permissions }, seal));

  for (const [name, printing] of [
    ['Marie', 'high'],
    ['Paul', 'none'],
    ['Zoé', 'high'],
  ] as const) {
    const doc = await openPdf(pdf, await unlock(pdf, name));
    expect(openedEncryption(doc)?.rights).toMatchObject({ printing, modifying: false, copying: true });
  }
  await expect(unlock(pdf, 'Luc')).rejects.toThrow('ne fait pas partie des destinataires');
  await expect(unlock(pdf, 'Marie', 'wrong')).rejects.toThrow('Mot de passe incorrect');
});

test.each([
  '-aes128',
  '-aes256 -keyid',
  '-des3',
  '-rc2-128 -provider legacy -provider default',
  '-rc2-40 -provider legacy -provider default',
  '-aes256 -keyopt rsa_padding_mode:oaep -keyopt rsa_oaep_md:sha256',
])('an envelope opens that OpenSSL has sealed with %s', async options => {
  const folder = temporaryFolder();
  const [content, certificate, sealed] = ['content', 'certificate', 'sealed'].map(name => join(folder, name)) as [
    string,
    string,
    string,
  ];
  writeFileSync(content, 'twenty-four random bytes');
  writeFileSync(certificate, await certificateOf('Marie'));
  const files = ['-in', content, '-out', sealed, '-recip', certificate];
  execFileSync('openssl', ['cms', '-encrypt', '-binary', '-outform', 'DER', ...files, ...options.split(' ')]);
  const envelope = readFileSync(sealed);
  expect(Buffer.from(await open(envelope)).toString()).toBe('twenty-four random bytes');

  // The key as it came, but for its padding.
  const damaged = Uint8Array.from(envelope);
  damaged.fill(0, -150, -140);
  await expect(open(damaged)).rejects.toThrow('ne fait pas partie');
});
const open = (envelope: Uint8Array) => openEnvelope([envelope], files.Marie, PASSWORD);

test('the certificate of a person is found in files of all kinds', async () => {
  const der = await certificateOf('Marie');
  const pem = (bytes: Uint8Array) =>
    `-----BEGIN CERTIFICATE-----\n${Buffer.from(bytes).toString('base64')}\n-----END CERTIFICATE-----\n`;
  const elliptic = (await readPfx(modernPfx(), 'clé')).certificates[0]?.der as Uint8Array;
  const marie = { name: 'Marie', email: 'Marie@mairie.example', issuer: 'Marie', signsOnly: false };
  expect(readRecipientCertificate(der)).toMatchObject(marie);
  expect(readRecipientCertificate(Buffer.from(pem(elliptic) + pem(der)))).toMatchObject(marie);
  expect(() => readRecipientCertificate(elliptic)).toThrow('Seuls les certificats RSA');
  expect(() => readRecipientCertificate(der.slice(9))).toThrow('Certificat illisible');
});
