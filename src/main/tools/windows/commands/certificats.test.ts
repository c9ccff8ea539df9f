import { execFileSync } from 'node:child_process';
import { createHash, generateKeyPairSync, type KeyObject, verify, X509Certificate } from 'node:crypto';
import { rootCertificates } from 'node:tls';
import { expect, onTestFinished, vi } from 'vitest';
import { askAt, issue } from '../../../../../test/fixtures/authority';
import { startServer } from '../../../../../test/localServer';
import { keepInWindows, trust } from '../../../../../test/signedProgram';
import { testWith } from '../../../../../test/testWith';
import { WINDOWS_TOOL } from '../../../../../test/windowsTool';
import { fingerprints } from '../../../signing/certificates/certificateInfo';
import { trustAnchors } from '../../../signing/checking/trustAnchors';
import { writePfx } from '../../../signing/keys/writePfx';
import { createSystemCertificates } from '../../../signing/systemCertificates';

const digestOf = (text: string) => createHash('sha256').update(text).digest();

/** Wine signs wrongly with one in a hundred: those that have a part with a zero in front. */
function rsaKey(): KeyObject {
  const { privateKey } = generateKeyPairSync('rsa', { modulusLength: 2048 });
  const { dp = '', dq = '', qi = '' } = privateKey.export({ format: 'jwk' });
  return [dp, dq, qi].every(part => Buffer.from(part, 'base64url').length === 128) ? privateKey : rsaKey();
}

/** Takes a certificate out of Windows again, and its key. */
async function forget(own: string) {
  const [{ library }, { findOwn }, { keyPlace }] = await Promise.all([
    import('../calls/library'),
    import('../calls/certificates'),
    import('../calls/privateKey'),
  ]);
  const openKeys = library('advapi32.dll').func(
    'bool __stdcall CryptAcquireContextW(_Out_ uintptr_t *, str16 container, str16 provider, uint32 type, uint32 how)',
  );
  const { container, provider, type } = keyPlace(findOwn(own));
  expect(openKeys([0], container, provider, type, DELETE_KEYS)).toBe(true);
  removeFrom('My', own);
}
const DELETE_KEYS = 0x10;

/** Wine leaves those there that are deleted by `CertDeleteCertificateFromStore`. */
function removeFrom(store: string, thumbprint: string) {
  const place = `HKCU\\Software\\Microsoft\\SystemCertificates\\${store}\\Certificates\\${thumbprint}`;
  execFileSync('reg', ['delete', place, '/f']);
}

testWith.windows('a certificate that was added to Windows is listed with its authorities, and signs', async () => {
  const { address } = await startServer((_, response) => response.end(root.certificate.der));
  const root = issue('Racine', { isAuthority: true });
  const authority = issue('Autorité', {
    isAuthority: true,
    by: root,
    extensions: askAt({ issuer: `${address}/racine` }),
  });
  const key = rsaKey();
  const owner = issue('Adèle', { by: authority, keyOf: { ...authority, key } }).certificate;
  const former = issue('Adèle', {
    by: authority,
    keyOf: { ...authority, key },
    to: new Date('2022-01-01'),
  }).certificate;
  const chain = [owner, authority.certificate, root.certificate].map(({ der }) => Buffer.from(der));
  const file = writePfx({ keys: [key], certificates: [former, owner, authority.certificate] }, 'clé été');

  const certificates = createSystemCertificates(WINDOWS_TOOL);
  onTestFinished(certificates.stop);
  await expect(certificates.add(file, 'cle ete')).rejects.toThrow('Mot de passe du certificat incorrect.');
  const thumbprint = await certificates.add(file, 'clé été');
  const { sha1 } = fingerprints(authority.certificate);
  onTestFinished(() => forget(thumbprint));
  onTestFinished(() => removeFrom('CA', sha1));
  expect(await certificates.add(file, 'clé été')).toBe(thumbprint);

  const listed = (await certificates.list())?.map(one => one.thumbprint);
  expect([thumbprint, sha1].map(one => listed?.includes(one))).toEqual([true, false]);
  expect((await certificates.certificateChain(thumbprint)).map(der => Buffer.from(der))).toEqual(chain);
  for (const text of ['lettre', 'acte']) {
    const signature = await certificates.signDigest(thumbprint, digestOf(text));
    expect(verify('sha256', Buffer.from(text), owner.x509.publicKey, signature)).toBe(true);
  }
});

testWith.windows('whom Windows trusts vouches for signatures, and whom it distrusts does not', async () => {
  vi.stubEnv('SSL_CERT_FILE', '');
  onTestFinished(() => void vi.unstubAllEnvs());
  const ours = issue('Mairie', { isAuthority: true });
  const [first = '', second = ''] = rootCertificates;
  const [refused, known] = [first, second].map(pem => new X509Certificate(pem).raw) as [Buffer, Buffer];
  trust(ours);
  keepInWindows('Disallowed', refused);
  const anchors = (await trustAnchors()).map(({ der }) => Buffer.from(der));
  const isTrusted = (der: Uint8Array) => anchors.some(anchor => anchor.equals(der));
  expect([ours.certificate.der, known, refused].map(isTrusted)).toEqual([true, true, false]);
});
