import { createHash, sign, verify } from 'node:crypto';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { modernPfx } from '../../../test/fixtures/certificateFiles';
import { smartCard } from '../../../test/fixtures/smartCard';
import { temporaryFolder } from '../../../test/temporaryFolder';
import { testWith } from '../../../test/testWith';
import { readPfx } from './keys/readPfx';
import { createSelfSignedCertificate } from './keys/selfSigned';
import { signingIdentity } from './keys/signingIdentity';
import { createSystemCertificates } from './systemCertificates';

const owner = { name: 'Adèle', organization: '', email: '', years: 5, password: 'secret' };
const ownerIn = async (file: Uint8Array, password: string) => {
  const { keys, certificates } = await readPfx(file, password);
  const [key, certificate] = [keys[0], certificates[0]];
  if (!key || !certificate) throw new Error('no owner');
  return { key, certificate: certificate.x509 };
};

const owners = Promise.all([
  createSelfSignedCertificate(owner).then(file => ownerIn(file, 'secret')),
  ownerIn(modernPfx(), 'clé'),
]);

async function inserted() {
  const [rsa, ec] = await owners;
  const card = smartCard(temporaryFolder());
  card.insert([ec, rsa]);
  const certificates = createSystemCertificates(card.exe);
  onTestFinished(certificates.stop);
  return { card, certificates, rsa, ec };
}

const digestOf = (data: string) => createHash('sha256').update(data).digest();

testWith.scripts('the certificates of a card sign, whatever their keys', async () => {
  const { card, certificates, rsa, ec } = await inserted();
  const raw = sign('sha256', Buffer.from('acte'), { key: ec.key, dsaEncoding: 'ieee-p1363' });
  // What the program lists under the thumbprint of another, or without a chain, is none of its certificates.
  const [stranger, half] = [{ thumbprint: 'A'.repeat(40), chain: [rsa.certificate.raw.toString('base64')] }, {}];
  const answers = { [digestOf('acte').toString('base64')]: `EC ${raw.toString('base64')}` };
  card.insert([ec, rsa], answers, [stranger, half]);

  const listed = (await certificates.list()) ?? [];
  expect(listed.map(({ name }) => name)).toEqual(['Adèle', 'Élodie Martin']);
  for (const [{ thumbprint = '' }, data] of [
    [listed[0] ?? {}, 'lettre'],
    [listed[1] ?? {}, 'acte'],
  ] as const) {
    const { certificate, sign } = await signingIdentity({ windowsCertificate: thumbprint.toLowerCase() }, certificates);
    const signature = await sign(Buffer.from(data));
    expect(verify('sha256', Buffer.from(data), certificate.x509.publicKey, signature)).toBe(true);
  }
});

testWith.scripts(
  'a card that is pulled out, and a program that ends, are told to all who wait; the next one signs',
  async () => {
    const { card, certificates, rsa } = await inserted();
    const thumbprint = rsa.certificate.fingerprint.replaceAll(':', '');
    await certificates.certificateChain(thumbprint);
    const signing = (data: string) => certificates.signDigest(thumbprint, digestOf(data));
    card.pullOut();
    await expect(signing('a')).rejects.toThrow('est-elle branchée');
    card.insert([rsa], { [digestOf('b').toString('base64')]: 'exit' });
    for (const { reason } of (await Promise.allSettled(['b', 'c', 'd'].map(signing))) as PromiseRejectedResult[])
      expect(reason).toHaveProperty('message', 'Le service de signature de Windows s’est arrêté : réessayez.');
    await expect(signing('e')).resolves.toHaveLength(256);

    await expect(certificates.certificateChain('B'.repeat(40))).rejects.toThrow('n’est plus disponible');
    await expect(certificates.certificateChain('B')).rejects.toThrow('inconnu');
  },
);

testWith.scripts('the reasons of the program become sentences for the one who signs', async () => {
  const { card, certificates, rsa } = await inserted();
  const sentences: [reason: string, sentence: string | RegExp][] = [
    ['L’action a été annulée.', 'Signature annulée (code PIN non saisi).'],
    ['Le jeu de clés n’existe pas', /^Clé privée inaccessible/],
    ['0x80090010', 'Windows n’a pas pu signer : 0x80090010'],
  ];
  const answers = sentences.map(([reason]) => [digestOf(reason).toString('base64'), `ERR ${reason}`]);
  card.insert([rsa], Object.fromEntries(answers));
  const thumbprint = rsa.certificate.fingerprint.replaceAll(':', '');
  for (const [reason, sentence] of sentences)
    await expect(certificates.signDigest(thumbprint, digestOf(reason))).rejects.toThrow(sentence);
});

test('without the helper program there are no certificates of the system', async () => {
  const certificates = createSystemCertificates(join(temporaryFolder(), 'none'));
  await expect(certificates.list()).resolves.toBeNull();
  for (const call of [certificates.add(new Uint8Array(), ''), certificates.certificateChain('A'.repeat(40))])
    await expect(call).rejects.toThrow('choisissez un fichier .pfx');
});
