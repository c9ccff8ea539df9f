import { expect, onTestFinished, test, vi } from 'vitest';
import { askAt, type Identity, issue, ocspAnswer, signData, stampData } from '../../../../test/fixtures/authority';
import { handmade } from '../../../../test/fixtures/handmade';
import { startServer } from '../../../../test/localServer';
import { prepareSignature } from '../../../core/signing/prepareSignature';
import { addToSecurityStore } from '../../../core/signing/securityStore';
import { fillContents, signedPieces } from '../../../core/signing/signatureDictionary';
import { joinBytes } from '../../../shared/joinBytes';
import { verifySignatures } from '../checking/verifySignatures';
import { OID } from '../der/oids';
import { addLtv } from './longTermData';

const yesterday = () => new Date(Date.now() - 86_400_000);
const to = new Date('2030-01-01');

/** A signer, and a time stamp whose authority leaves out the one above it. */
async function startAuthorities(revoked?: string) {
  const issued = new Map<string, [by: Identity, who: Identity]>();
  const server = await startServer(({ url = '' }, response) => {
    const [by, who] = issued.get(url.slice(5)) as [Identity, Identity];
    if (url.startsWith('/own/')) return response.end(by.certificate.der);
    const isRevoked = url.endsWith(revoked ?? '?');
    return response.end(ocspAnswer(by, who, isRevoked ? { revokedAt: yesterday() } : {}));
  });
  function issueAsked(name: string, by: Identity, facts: Parameters<typeof issue>[1]) {
    const places = { ocsp: `${server.address}/ask/${name}`, issuer: `${server.address}/own/${name}` };
    const identity = issue(name, { by, extensions: askAt(places), to, ...facts });
    issued.set(name, [by, identity]);
    return identity;
  }
  const root = issue('Root', { isAuthority: true, to });
  const office = issueAsked('Office', root, { isAuthority: true });
  const clock = issueAsked('Clock', root, { isAuthority: true });
  const time = issueAsked('Time', clock, { uses: [OID.timeStamping] });
  return { root, office, mayor: issueAsked('Mayor', office, {}), time, asked: server.asked };
}

async function signed(pdf: Uint8Array, signer: Identity, time: Identity) {
  const facts = { name: 'Ada', email: '', date: new Date(), reserved: 6000 };
  const prepared = await prepareSignature({ pdf }, facts);
  const stamp = (signature: Uint8Array) => stampData(time, signature, new Date());
  const signature = signData(signer, { data: joinBytes(signedPieces(prepared)), stamp });
  fillContents(prepared, signature);
  return { signature, bytes: joinBytes([prepared.file, prepared.update]) };
}

test('a signature is proved when its certificates have expired and nobody answers any more', async () => {
  const { root, office, mayor, time, asked } = await startAuthorities();
  const { bytes, signature } = await signed(handmade('A'), mayor, time);
  const proved = await addLtv(bytes, [mayor.certificate, office.certificate], signature);
  expect(proved.summary).toEqual({ certificates: 5, responses: 4, missing: [] });
  expect(Buffer.compare(proved.bytes.subarray(0, bytes.length), bytes)).toBe(0);

  asked.length = 0;
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2035-01-01') });
  onTestFinished(() => void vi.useRealTimers());
  const approved = [{ der: root.certificate.der, root: true }];
  const check = (pdf: Uint8Array) => verifySignatures(pdf, { revocation: true, validityAt: 'signing' }, approved);
  expect(await check(proved.bytes)).toMatchObject([
    { status: 'valid', timestamped: true, ltv: true, revocation: { status: 'good', source: 'OCSP' } },
  ]);
  expect(asked).toEqual([]);
});

test('nobody signs for years with a certificate that was revoked', async () => {
  const { office, mayor, time } = await startAuthorities('Office');
  const { bytes, signature } = await signed(handmade('A'), mayor, time);
  await expect(addLtv(bytes, [mayor.certificate, office.certificate], signature)).rejects.toThrow(
    'Le certificat « Office » a été révoqué par son autorité',
  );
});

test('a check asks about the authorities above the signer, too, all at once', async () => {
  const { root, office, mayor, time, asked } = await startAuthorities('Office');
  const { bytes } = await signed(handmade('A'), mayor, time);
  const pdf = await addToSecurityStore(bytes, { certificates: [office.certificate.der], ocsps: [], crls: [] });
  const approved = [{ der: root.certificate.der, root: true }];
  const [report] = await verifySignatures(pdf, { revocation: true, validityAt: 'signing' }, approved);
  expect([report?.status, report?.messages[0]]).toEqual([
    'invalid',
    'Le certificat de Office a été révoqué par son autorité.',
  ]);
  expect(
    asked
      .splice(0)
      .map(line => line.split(' ')[1])
      .sort(),
  ).toEqual(['/ask/Mayor', '/ask/Office']);

  // A stranger could have written any address into his certificates.
  const [ofStranger] = await verifySignatures(pdf, { revocation: true, validityAt: 'signing' }, []);
  expect(ofStranger).toMatchObject({ status: 'valid', certificate: { trust: 'unknown' } });
  expect(ofStranger?.messages.join()).toContain('seules les autorités reconnues par ce poste sont interrogées');
  expect(asked).toEqual([]);
});
