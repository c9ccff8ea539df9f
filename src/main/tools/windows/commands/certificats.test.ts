import { createHash, verify, X509Certificate } from 'node:crypto';
import { rootCertificates } from 'node:tls';
import { expect, onTestFinished, vi } from 'vitest';
import { askAt, issue } from '../../../../../test/fixtures/authority';
import { startServer } from '../../../../../test/localServer';
import { keepInWindows, trust } from '../../../../../test/signedProgram';
import { testWith } from '../../../../../test/testWith';
import { forgetAuthority, forgetOwn, rsaKey } from '../../../../../test/windowsCertificates';
import { WINDOWS_TOOL } from '../../../../../test/windowsTool';
import { fingerprints } from '../../../signing/certificates/certificateInfo';
import { trustAnchors } from '../../../signing/checking/trustAnchors';
import { writePfx } from '../../../signing/keys/writePfx';
import { createSystemCertificates } from '../../../signing/systemCertificates';

const digestOf = (text: string) => createHash('sha256').update(text).digest();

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
  onTestFinished(() => forgetOwn(thumbprint));
  onTestFinished(() => forgetAuthority(sha1));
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
