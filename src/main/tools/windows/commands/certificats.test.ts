import { createHash, verify, X509Certificate } from 'node:crypto';
import { expect, onTestFinished } from 'vitest';
import { testWith } from '../../../../../test/testWith';
import { WINDOWS_TOOL } from '../../../../../test/windowsTool';
import { createSelfSignedCertificate } from '../../../signing/keys/selfSigned';
import { createSystemCertificates } from '../../../signing/systemCertificates';

const owner = { name: 'Adèle', organization: '', email: '', years: 5 };
const digestOf = (text: string) => createHash('sha256').update(text).digest();

testWith.windows('a certificate that was added to Windows is listed, and signs', async () => {
  const certificates = createSystemCertificates(WINDOWS_TOOL);
  onTestFinished(certificates.stop);
  const file = await createSelfSignedCertificate({ ...owner, password: 'clé été' });
  await expect(certificates.add(file, 'cle ete')).rejects.toThrow('Mot de passe du certificat incorrect.');
  const thumbprint = await certificates.add(file, 'clé été');
  expect(await certificates.add(file, 'clé été')).toBe(thumbprint);

  const listed = (await certificates.list()) ?? [];
  expect(listed.filter(entry => entry.thumbprint === thumbprint)).toMatchObject([{ name: 'Adèle' }]);
  const chain = await certificates.certificateChain(thumbprint);
  expect(chain).toHaveLength(1);
  const { publicKey } = new X509Certificate(chain[0] as Uint8Array);
  for (const text of ['lettre', 'acte']) {
    const signature = await certificates.signDigest(thumbprint, digestOf(text));
    expect(verify('sha256', Buffer.from(text), publicKey, signature)).toBe(true);
  }
});
