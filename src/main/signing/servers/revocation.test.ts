import { expect, onTestFinished, test, vi } from 'vitest';
import {
  askAt,
  extension,
  type Identity,
  issue,
  listPlace,
  ocspAnswer,
  revocationList,
} from '../../../../test/fixtures/authority';
import { startServer } from '../../../../test/localServer';
import { OID } from '../der/oids';
import { der, integer, sequence, tagged } from '../der/writeDer';
import { checkRevocation, isProvedForYears, revocationAt } from './revocation';

const PLACE = 'http://office.example/1.crl';
const root = issue('Root', { isAuthority: true });
const office = issue('Office', { by: root, isAuthority: true });
const mayor = issue('Mayor', { by: office, serial: 7, extensions: askAt({ crl: PLACE }) });
const retired = issue('Retired', { by: office, to: new Date('2021-01-01') });
const namesake = issue('Namesake', { by: root, serial: 7 });
const deputy = issue('Deputy', { by: office, uses: [OID.ocspSigning] });
const stranger = issue('Office', { by: root, isAuthority: true });

const [before, after] = [new Date('2025-06-01'), new Date('2025-07-01')];
const now = new Date();
const days = (count: number) => new Date(now.getTime() + count * 86_400_000);
const old = { from: new Date('2025-01-01'), to: new Date('2025-01-08') };
const yes = Uint8Array.of(0xff);
const ofPart = (...limits: Uint8Array[]) => [extension(OID.issuingDistributionPoint, sequence(...limits), true)];
const revoked = [[mayor, before]] as const;

interface Case {
  who?: Identity;
  at?: Date;
  ocsp?: Uint8Array;
  crl?: Uint8Array;
}

test.each<[string, string | undefined, Case]>([
  ['good', 'good', { ocsp: ocspAnswer(office, mayor) }],
  ['revoked', 'revoked', { ocsp: ocspAnswer(office, mayor, { revokedAt: before }) }],
  ['out of date', undefined, { ocsp: ocspAnswer(office, mayor, old) }],
  ['of its time', 'good', { ocsp: ocspAnswer(office, mayor, old), at: new Date('2025-01-05') }],
  ['from the future', undefined, { ocsp: ocspAnswer(office, mayor, { from: days(1), to: days(2) }) }],
  ['about another one with this number', undefined, { ocsp: ocspAnswer(root, namesake, { by: office }) }],
  ['by whom the authority lets answer', 'good', { ocsp: ocspAnswer(office, mayor, { by: deputy }) }],
  ['by another one whom it has certified', undefined, { ocsp: ocspAnswer(office, mayor, { by: mayor }) }],
  ['by a stranger of the same name', undefined, { ocsp: ocspAnswer(office, mayor, { by: stranger }) }],
  ['on a list', 'revoked', { crl: revocationList(office, revoked) }],
  ['not on a list', 'good', { crl: revocationList(office, [[deputy, before]]) }],
  ['not on an old list', undefined, { crl: revocationList(office, [], old) }],
  ['on the list of a stranger', undefined, { crl: revocationList(stranger, revoked) }],
  [
    'on a list under another name',
    undefined,
    { crl: revocationList(office, [], { name: root.certificate.subjectName }) },
  ],
  [
    'on the part of a list for it',
    'good',
    { crl: revocationList(office, [], { extensions: ofPart(listPlace(PLACE)) }) },
  ],
  [
    'not on another part',
    undefined,
    { crl: revocationList(office, [], { extensions: ofPart(listPlace(`${PLACE}2`)) }) },
  ],
  ['on any part', 'revoked', { crl: revocationList(office, revoked, { extensions: ofPart(listPlace(`${PLACE}2`)) }) }],
  [
    'not on a list of authorities',
    undefined,
    { crl: revocationList(office, [], { extensions: ofPart(der(0x82, yes)) }) },
  ],
  [
    'not on a list of changes',
    undefined,
    { crl: revocationList(office, [], { extensions: [extension('2.5.29.27', integer(yes), true)] }) },
  ],
  [
    'taken off the list',
    'good',
    {
      crl: revocationList(office, revoked, {
        entryExtensions: [extension(OID.reasonCode, der(0x0a, Uint8Array.of(8)))],
      }),
    },
  ],
  [
    'on a list for several authorities, where the number is of another one',
    'good',
    {
      crl: revocationList(office, revoked, {
        extensions: ofPart(der(0x84, yes)),
        entryExtensions: [extension(OID.certificateIssuer, sequence(tagged(4, root.certificate.subjectName)), true)],
      }),
    },
  ],
  ['forgotten since it has expired', undefined, { who: retired, crl: revocationList(office, []) }],
  [
    'not forgotten though it has expired',
    'good',
    {
      who: retired,
      crl: revocationList(office, [], {
        extensions: [extension(OID.expiredCertsOnCrl, der(0x18, Buffer.from('20200101000000Z')))],
      }),
    },
  ],
])(
  'an answer counts when it is the authority’s, and about this certificate at that time: %s',
  async (_, status, facts) => {
    const { who = mayor, at = now, ocsp, crl } = facts;
    const stored = { certificates: [], ocsps: ocsp ? [ocsp] : [], crls: crl ? [crl] : [] };
    const answer = await revocationAt(who.certificate, office.certificate, stored, at, false);
    expect(answer?.status).toBe(status);
    if (status === 'revoked') expect(answer?.revokedAt).toBe(before.toISOString());
  },
);

test('a signature is proved for years by answers for all below the root', () => {
  const chain = [mayor, office, root].map(({ certificate }) => certificate);
  const ofMayor = ocspAnswer(office, mayor, { from: before, to: after });
  const ofOffice = revocationList(root, [], { from: before, to: after });
  const proof = (ocsps: Uint8Array[], crls: Uint8Array[]) => ({ certificates: [], ocsps, crls });
  const proved = (at: Date, stored = proof([ofMayor], [ofOffice])) => isProvedForYears(chain, stored, at);
  expect([proved(before), proved(now), proved(before, proof([ofMayor], []))]).toEqual([true, false, false]);
  // Who is revoked later has signed as one who was not.
  const later = ocspAnswer(office, mayor, { revokedAt: after, from: after });
  expect([proved(before, proof([ofMayor, later], [ofOffice])), proved(days(0), proof([later], [ofOffice]))]).toEqual([
    true,
    false,
  ]);
  expect(isProvedForYears([root.certificate], proof([ofMayor], [ofOffice]), before)).toBe(false);
});

test('the authority is asked once a day, by its list when it gives no answer, and again after a failure', async () => {
  vi.useFakeTimers({ toFake: ['Date'] });
  onTestFinished(() => void vi.useRealTimers());
  let clerk: Identity | undefined;
  let isOpen = false;
  const { address, asked } = await startServer(({ url }, response) => {
    if (url === '/moved') return response.writeHead(302, { Location: '/list' }).end();
    if (!isOpen || !clerk) return response.writeHead(503).end();
    return response.end(url === '/list' ? revocationList(office, [[clerk, before]]) : ocspAnswer(office, mayor));
  });
  clerk = issue('Clerk', { by: office, extensions: askAt({ ocsp: `${address}/ask`, crl: `${address}/moved` }) });
  const { certificate } = clerk;
  const check = () => checkRevocation(certificate, office.certificate);
  expect(await check()).toEqual({
    status: 'error',
    source: null,
    detail: 'OCSP : réponse HTTP 503 ; CRL : réponse HTTP 503',
  });

  isOpen = true;
  const [first, second] = await Promise.all([check(), check()]);
  expect(first).toMatchObject({ status: 'revoked', source: 'CRL', revokedAt: before.toISOString() });
  expect(second).toBe(first);
  const places = () => asked.splice(0).map(line => line.split(' ')[1]);
  expect(places()).toEqual(['/ask', '/moved', '/list', '/ask', '/moved', '/list']);
  await check();
  expect(places()).toEqual([]);
  vi.setSystemTime(days(1.1));
  await check();
  expect(places()).toEqual(['/ask', '/moved', '/list']);
});

test('a stored answer from before the signature is no last word while the authority can be asked', async () => {
  let clerk: Identity | undefined;
  const { address, asked } = await startServer((_, response) =>
    response.end(ocspAnswer(office, clerk as Identity, { revokedAt: days(-2) })),
  );
  clerk = issue('Clerk', { by: office, extensions: askAt({ ocsp: address }) });
  const { certificate } = clerk;
  const earlier = { certificates: [], ocsps: [ocspAnswer(office, clerk, { from: days(-3), to: days(3) })], crls: [] };
  const status = async (at: Date, mayAsk: boolean) =>
    (await revocationAt(certificate, office.certificate, earlier, at, mayAsk))?.status;
  expect([await status(days(-4), true), await status(days(-1), false), asked.length]).toEqual(['good', 'good', 0]);
  expect(await status(days(-1), true)).toBe('revoked');
});

test('who names nobody to ask is not known', async () => {
  expect(await checkRevocation(namesake.certificate, root.certificate)).toEqual({
    status: 'unknown',
    source: null,
    detail: 'le certificat n’indique ni répondeur OCSP ni liste de révocation',
  });
});
