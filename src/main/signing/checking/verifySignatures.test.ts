import { generateKeyPairSync, randomBytes, sign, X509Certificate } from 'node:crypto';
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { opened } from '../../../../test/built';
import {
  attribute,
  extension,
  type Identity,
  issue,
  ocspAnswer,
  revocationList,
  type SignedParts,
  signData,
  stampData,
} from '../../../../test/fixtures/authority';
import { note } from '../../../../test/fixtures/comments';
import { handmade } from '../../../../test/fixtures/handmade';
import { emptyPdf } from '../../../../test/fixtures/pdf';
import { pdfReaders } from '../../../../test/pdfReaders';
import { temporaryFolder } from '../../../../test/temporaryFolder';
import { appendUpdate } from '../../../core/pdf/file/appendUpdate';
import { dictAt, entryAt, setEntry } from '../../../core/pdf/objects';
import { openPdf } from '../../../core/pdf/openPdf';
import { type PDFDict, PDFRef } from '../../../core/pdf/pdflib';
import { savePdf } from '../../../core/pdf/savePdf';
import { findWord, latin1 } from '../../../core/pdf/strings';
import { appendRevision } from '../../../core/revisions/appendRevision';
import { prepareSignature } from '../../../core/signing/prepareSignature';
import type { SignatureReport } from '../../../core/signing/report';
import { addToSecurityStore } from '../../../core/signing/securityStore';
import { fillContents, signedPieces } from '../../../core/signing/signatureDictionary';
import { joinBytes } from '../../../shared/joinBytes';
import { OID } from '../der/oids';
import { bitString, der, octetString, oid, sequence, setOf, tagged } from '../der/writeDer';
import { qualifiedAmong } from '../trustedLists/qualifiedAuthorities';
import { verifySignatures } from './verifySignatures';

const root = issue('Root', { isAuthority: true });
const office = issue('Office', { by: root, isAuthority: true });
const mayor = issue('Mayor', { by: office, serial: 7 });
const certificates = [mayor, office].map(({ certificate }) => certificate);
const SIGNED_ON = new Date('2026-03-01T10:00:00Z');

/** The workstation trusts the root. */
beforeAll(() => {
  const list = join(temporaryFolder(afterAll), 'trusted.pem');
  writeFileSync(list, root.certificate.x509.toString());
  process.env.SSL_CERT_FILE = list;
});

async function signed(pdf: Uint8Array, signer: Identity = mayor, parts: Partial<SignedParts> = {}) {
  const facts = { name: 'Ada', email: 'ada@example.org', date: SIGNED_ON, reserved: 6000 };
  const prepared = await prepareSignature({ pdf, reason: 'Lu' }, facts);
  fillContents(prepared, signData(signer, { data: joinBytes(signedPieces(prepared)), certificates, ...parts }));
  return joinBytes([prepared.file, prepared.update]);
}

/** Some programs sign the brackets around their signature, too. */
async function signedWithBrackets() {
  const prepared = await prepareSignature(
    { pdf: emptyPdf() },
    { name: '', email: '', date: SIGNED_ON, reserved: 6000 },
  );
  const { file, update, contents } = prepared;
  const range = /(?<=\/ByteRange \[0 )(\d+) (\d+) (\d+)/;
  const text = latin1(update).replace(range, (_, ...[open, close, rest]) =>
    [Number(open) + 1, Number(close) - 1, Number(rest) + 1].join(' '),
  );
  update.set(Buffer.from(text, 'latin1'));
  const data = joinBytes([file, update.subarray(0, contents.start), update.subarray(contents.end)]);
  fillContents(prepared, signData(mayor, { data, certificates }));
  return joinBytes([file, update]);
}

const OFFLINE = { revocation: false, validityAt: 'signing' } as const;
const verify = (pdf: Uint8Array) => verifySignatures(pdf, OFFLINE, []);

/** Another text of the same length in the place of the first such. */
function replaced(pdf: Uint8Array, text: string, by: string) {
  const copy = pdf.slice();
  const at = findWord(copy, text);
  expect([at > 0, text.length]).toEqual([true, by.length]);
  copy.set(Buffer.from(by, 'latin1'), at);
  return copy;
}

/** An update that changes objects. */
async function updated(pdf: Uint8Array, objects: Record<number, string>) {
  const changed = new Map(Object.entries(objects).map(([number, text]) => [PDFRef.of(Number(number)), text]));
  return joinBytes([pdf, appendUpdate(pdf, await openPdf(pdf), changed).bytes]);
}

const plainEcdsa = {
  oid: '0.4.0.127.0.7.1.1.4.1.3',
  sign: (data: Uint8Array, key: Identity['key']) => sign('sha256', data, { key, dsaEncoding: 'ieee-p1363' }),
};
const unknownAlgorithm = { oid: '1.2.3.4', sign: () => randomBytes(64) };
const hashOf = (identity: Identity) =>
  attribute(
    OID.signingCertificateV2,
    sequence(
      sequence(sequence(octetString(Buffer.from(identity.certificate.x509.fingerprint256.replaceAll(':', ''), 'hex')))),
    ),
  );
/** The same number, from another authority. */
const namesake = issue('Somebody else', { serial: 7 }).certificate;

const VALID = 'Signature valide de Mayor : le document n’a pas été modifié depuis.';
const RANGES = 'Plages signées (/ByteRange) incohérentes avec le fichier : la signature ne peut pas être contrôlée.';

test.each<[string, () => Promise<Uint8Array>, SignatureReport['status'], string]>([
  ['an honest signature', () => signed(emptyPdf()), 'valid', VALID],
  ['white space at the end', async () => joinBytes([await signed(emptyPdf()), Buffer.from('\r\n \n')]), 'valid', VALID],
  [
    'plain ECDSA, as German authorities write it',
    () => signed(emptyPdf(), mayor, { algorithm: plainEcdsa }),
    'valid',
    VALID,
  ],
  [
    'an algorithm of RSA in the place of its digest',
    () => signed(emptyPdf(), mayor, { digest: OID.sha256WithRsa }),
    'valid',
    VALID,
  ],
  [
    'a digest that is no longer safe',
    () => signed(emptyPdf(), mayor, { digest: '1.2.840.113549.1.1.4' }),
    'unknown',
    "Algorithme d'empreinte inconnu (1.2.840.113549.1.1.4).",
  ],
  [
    'another certificate with the same number',
    () => signed(emptyPdf(), mayor, { certificates: [namesake, ...certificates] }),
    'valid',
    VALID,
  ],
  [
    'its authority written in another way',
    () =>
      signed(emptyPdf(), {
        ...mayor,
        certificate: { ...mayor.certificate, issuerName: office.certificate.issuerName },
      }),
    'valid',
    VALID,
  ],
  ['brackets that are signed, too', signedWithBrackets, 'valid', VALID],
  ['its own certificate named', () => signed(emptyPdf(), mayor, { attributes: [hashOf(mayor)] }), 'valid', VALID],
  [
    'another certificate named',
    () => signed(emptyPdf(), mayor, { attributes: [hashOf(office)] }),
    'invalid',
    'La signature ne correspond pas au certificat joint : elle n’est pas valable.',
  ],
  [
    'a certificate with another key',
    () => signed(emptyPdf(), { ...mayor, key: office.key }),
    'invalid',
    'La signature ne correspond pas au certificat joint : elle n’est pas valable.',
  ],
  [
    'no certificate',
    () => signed(emptyPdf(), mayor, { certificates: [] }),
    'unknown',
    'Le certificat du signataire n’est pas joint à la signature : son auteur ne peut pas être contrôlé.',
  ],
  [
    'an unknown algorithm',
    () => signed(emptyPdf(), mayor, { algorithm: unknownAlgorithm }),
    'unknown',
    'Algorithme de signature inconnu (1.2.3.4).',
  ],
  [
    'one byte changed',
    async () => replaced(await signed(emptyPdf()), '595 842', '595 843'),
    'invalid',
    'Le contenu signé a été modifié : la signature n’est plus valable.',
  ],
  [
    'something else in the gap',
    async () => replaced(await signed(emptyPdf()), '00000000>', '%EOF\n   >'),
    'invalid',
    RANGES,
  ],
  [
    'a range that leaves out the beginning',
    async () => replaced(await signed(emptyPdf()), '/ByteRange [0', '/ByteRange [9'),
    'invalid',
    RANGES,
  ],
])('%s', async (_case, make, status, message) => {
  const [report, ...others] = await verify(await make());
  expect([report?.status, report?.messages[0], others]).toEqual([status, message, []]);
});

test('what the signer declared is read as he signed it', async () => {
  const pdf = await signed(emptyPdf());
  const text = latin1(pdf);
  const [, number = '', object = ''] = /(\d+) 0 obj\n(<<\n\/Type \/Sig\n.*?)\nendobj/s.exec(text) ?? [];
  const forged = await updated(pdf, { [number]: object.replace('(Lu)', "(J'approuve)") });
  expect(latin1(forged)).toContain("J'approuve");
  expect(await verify(forged)).toMatchObject([{ reason: 'Lu', field: 'Signature1', page: null, status: 'modified' }]);
});

test('a signer whose certificate has no readable name does not end the check of the others', async () => {
  const other = issue('Somebody');
  const pdf = await signed(await signed(emptyPdf()), other, { certificates: [other.certificate] });
  // The length of the name takes five octets more. Node still reads it.
  const [name, odd] = [Buffer.from('\x0c\x08Somebody'), Buffer.from('0c8500000000036f6479', 'hex')];
  const reports = await verify(replaced(pdf, name.toString('hex'), odd.toString('hex')));
  expect(reports.map(({ status }) => status)).toEqual(['valid', 'unknown']);
});

test('a second field can’t take the signature of the first', async () => {
  const twice = await signed(await signed(emptyPdf()));
  const [first = '', second = ''] = latin1(twice).match(/\/ByteRange \[[^\]]*\]/g) ?? [];
  const reports = await verify(replaced(twice, second, first));
  expect(reports.map(({ field, status }) => [field, status])).toEqual([
    ['Signature1', 'modified'],
    ['Signature2', 'invalid'],
  ]);
});

test('a forged signature that follows is none: it is a field that was added', async () => {
  const forged = await signed(await signed(emptyPdf()), { ...mayor, key: office.key });
  const [first, second] = await verify(forged);
  expect([first?.status, second?.status]).toEqual(['modified', 'invalid']);
  expect(first?.messages.join()).toContain('Changé depuis la signature : des champs du formulaire.');
});

test.each<[string, () => Promise<Uint8Array>]>([
  ['an attached document', async () => emptyPdfWith(latin1(await signed(emptyPdf())))],
  ['the rights that a program grants itself', async () => withUsageRights()],
])('the signature of %s is none of the document', async (_case, make) => {
  expect(await verify(await make())).toEqual([]);
});

function withUsageRights() {
  const rights = '/Perms<</UR3<</ByteRange[0 000 000 000]/Contents<00>/Reference[<</TransformMethod/UR3>>]>>>>';
  const text = latin1(emptyPdf()).replace('/Type /Catalog', `/Type /Catalog${rights}`);
  const gap = text.indexOf('<00>');
  const range = [gap, gap + 4, text.length - gap - 4].map(number => String(number).padStart(3, '0'));
  return Buffer.from(text.replace('000 000 000', range.join(' ')), 'latin1');
}

const emptyPdfWith = (stream: string) => {
  const text = latin1(emptyPdf(stream.length));
  return Buffer.from(
    text.replace(' '.repeat(stream.length), () => stream),
    'latin1',
  );
};

const webServer = issue('mairie.example', { by: office, uses: [OID.serverAuth, OID.clientAuth] });
const alone = issue('Ada');
const ofAlone = issue('Bob', { by: alone });
const approve = ({ certificate }: Identity, isRoot = false) => [{ der: certificate.der, root: isRoot }];

test.each<[string, Identity, ReturnType<typeof approve>, string, string[]]>([
  ['issued under a known root', mayor, [], 'trusted', ['Mayor', 'Office', 'Root']],
  ['made for servers only', webServer, [], 'unknown', ['mairie.example', 'Office', 'Root']],
  [
    'made for servers by an approved root',
    webServer,
    approve(root, true),
    'unknown',
    ['mairie.example', 'Office', 'Root'],
  ],
  ['self-signed', alone, [], 'selfSigned', ['Ada']],
  ['approved', alone, approve(alone), 'trusted', ['Ada']],
  ['issued by a person who was approved as a root', ofAlone, approve(alone, true), 'unknown', ['Bob', 'Ada']],
  [
    'made for servers but approved itself',
    webServer,
    approve(webServer),
    'trusted',
    ['mairie.example', 'Office', 'Root'],
  ],
])('trusts a certificate %s', async (_case, signer, approved, trust, chain) => {
  const attached = [signer.certificate, office.certificate];
  const [report] = await verifySignatures(
    await signed(emptyPdf(), signer, { certificates: attached }),
    OFFLINE,
    approved,
  );
  expect(report).toMatchObject({ status: 'valid', certificate: { trust, chain } });
});

const stranger = issue('Stranger', { isAuthority: true });
const clerk = issue('Clerk', { by: stranger });

test.each([
  ['an approved root vouches for what it has issued', true, 'trusted'],
  ['any other identity only for itself', false, 'unknown'],
])('%s', async (_case, isRoot, trust) => {
  const pdf = await signed(emptyPdf(), clerk, { certificates: [clerk.certificate, stranger.certificate] });
  const [report] = await verifySignatures(pdf, OFFLINE, approve(stranger, isRoot));
  expect(report?.certificate?.trust).toBe(trust);
});

test('an authority of the European lists vouches for what it has issued', async () => {
  const others = issue('Another authority', { isAuthority: true });
  const eutl = { provider: 'Post', service: 'Signatures', country: 'FR' };
  const [report] = await verifySignatures(
    await signed(emptyPdf(), clerk, { certificates: [clerk.certificate] }),
    OFFLINE,
    [],
    qualifiedAmong(() => [others, stranger].map(({ certificate: { der } }) => ({ ...eutl, der }))),
  );
  expect(report?.certificate).toMatchObject({ trust: 'trusted', eutl, chain: ['Clerk', 'Stranger'] });
  expect(report?.messages[1]).toContain('« Signatures », Post (FR)');
});

/** Below the root of this workstation. */
const authority = (name: string, facts: Parameters<typeof issue>[1] = {}) =>
  issue(name, { by: root, isAuthority: true, ...facts });
const below = (by: Identity, extensions: Uint8Array[] = []) => issue('Ada', { by, extensions });
const uses = (bits: number) => extension(OID.keyUsage, bitString(Uint8Array.of(bits)), true);
/** Those that are permitted come first, those that are not come second. */
const namesLimited = (list: 0 | 1, name: Uint8Array) =>
  extension(OID.nameConstraints, sequence(tagged(list, sequence(tagged(4, name)))), true);
/** Four octets for each letter. */
const wideName = (text: string) =>
  sequence(setOf(sequence(oid(OID.commonName), der(0x1c, Buffer.from(text.replace(/./g, '\0\0\0$&'))))));
const unknownLimit = extension('1.2.3.4', octetString(Uint8Array.of(1)), true);

const retired = authority('Retired', { to: new Date('2021-01-01') });
const last = authority('Last', { mostBelow: 0 });
const beyond = authority('Beyond', { by: last });
const ofLyon = authority('Lyon', { extensions: [namesLimited(0, mayor.certificate.subjectName)] });
const notOfAda = authority('Paris', { extensions: [namesLimited(1, wideName('Ada'))] });
const shortKey = { ...mayor, key: generateKeyPairSync('rsa', { modulusLength: 512 }).privateKey };
const ofWeb = authority('Web', { uses: [OID.serverAuth] });
const strange = authority('Strange', { extensions: [unknownLimit] });

test.each<[string, Identity[], string]>([
  ['after its own end', [below(retired), retired], '« Retired » n’était pas valable à la date de signature'],
  ['through another one that it may not have', [below(beyond), beyond, last], '« Last » n’a pas le droit d’habiliter'],
  ['under a name that is not among its own', [below(ofLyon), ofLyon], '« Lyon » n’a pas le droit de certifier ce nom'],
  ['whose name is written in another way', [below(notOfAda), notOfAda], '« Paris » n’a pas le droit de certifier'],
  ['whose key anybody can find out', [issue('Ada', { by: office, keyOf: shortKey }), office], 'trop courte'],
  ['where he may only encrypt', [below(office, [uses(0x30)]), office], 'fait pour chiffrer, pas pour signer'],
  ['when it is there for web servers', [below(ofWeb), ofWeb], '« Web » ne certifie que des serveurs web'],
  ['under limits that nobody knows', [below(strange), strange], '« Strange » a une restriction'],
])('a known authority does not vouch for a signer %s', async (_case, [signer, ...above], reason) => {
  const attached = [signer, ...above].map(each => (each as Identity).certificate);
  const [report] = await verify(await signed(emptyPdf(), signer, { certificates: attached }));
  expect(report).toMatchObject({ status: 'valid', certificate: { trust: 'unknown', refused: true } });
  expect(report?.messages[1]).toContain(reason);
});

test.each([
  ['his own address', der(0x81, Buffer.from('ada@example.org')), 'ada@example.org'],
  ['another kind of name that looks like one', der(0x86, Buffer.from('http://a/, email:maire@example.org')), ''],
  ['a web address that looks like one', der(0x86, Buffer.from('http://a/email:maire@example.org')), ''],
])('of a signer is shown %s', async (_case, name, email) => {
  const signer = below(office, [extension(OID.subjectAltName, sequence(name))]);
  const [report] = await verify(await signed(emptyPdf(), signer, { certificates: [signer.certificate] }));
  expect(report?.certificate?.email).toBe(email);
});

test('nobody is called the signer for whom nobody vouches', async () => {
  const pdf = await signed(await signed(emptyPdf()), alone, { certificates: [alone.certificate] });
  expect((await verify(pdf)).map(({ messages }) => messages[0])).toEqual([
    expect.stringContaining(
      'Signature valide de Mayor. Le document a ensuite reçu 1 autre(s) signature(s) (« Ada », identité',
    ),
    'Signature valide de « Ada » (identité non garantie) : le document n’a pas été modifié depuis.',
  ]);
});

test('neither a maze of authorities nor a crowd that answers for them holds up a check', async () => {
  const top = issue('Top', { isAuthority: true });
  const middle = issue('Middle', { by: top, isAuthority: true });
  const crowd = (name: string, count: number, facts: Parameters<typeof issue>[1]) =>
    Array.from({ length: count }, () => issue(name, { isAuthority: true, ...facts }));
  const responders = crowd('Responder', 100, { by: middle, keyOf: middle, uses: [OID.ocspSigning] });
  // Each of the first could come from any of the others, who have the right name and the wrong key.
  const many = [
    ...crowd('Middle', 30, { by: top, keyOf: middle }),
    ...crowd('Top', 100, { by: office, keyOf: office }),
  ];
  const signer = issue('Ada', { by: middle });
  const prepared = await signed(emptyPdf(), signer, { certificates: [signer.certificate] });
  const pdf = await addToSecurityStore(prepared, {
    certificates: [...many, ...responders].map(({ certificate }) => certificate.der),
    ocsps: Array.from({ length: 30 }, () => ocspAnswer(middle, signer, { by: stranger })),
    crls: [],
  });
  const checks = vi.spyOn(X509Certificate.prototype, 'verify');
  await verify(pdf);
  expect(checks.mock.calls.length).toBeLessThan(1000);
  checks.mockRestore();
});

test('one good way to a known authority is enough', async () => {
  const others = authority('Office', { keyOf: retired, by: stranger });
  const old = authority('Office', { keyOf: retired, to: new Date('2021-01-01') });
  const renewed = authority('Office', { keyOf: retired });
  const signer = below(renewed);
  const attached = [signer, others, stranger, old, renewed].map(({ certificate }) => certificate);
  const [report] = await verify(await signed(emptyPdf(), signer, { certificates: attached }));
  expect(report?.certificate).toMatchObject({ trust: 'trusted', chain: ['Ada', 'Office', 'Root'] });
});

const ended = { to: new Date('2026-03-02') };
const former = authority('Former', ended);
const formerClerk = issue('Ada', { by: former, ...ended });
const NO_PROOF = 'Aucun horodatage ne prouve que la signature a été faite avant cette date.';

test.each([
  ['still holds, though nothing proves its date', undefined, true],
  ['is proved by a time stamp', (signature: Uint8Array) => stampData(clock, signature, STAMPED_ON), false],
])('a signature whose certificates have all expired since %s', async (_case, stamp, isUnproved) => {
  const parts = { certificates: [formerClerk.certificate, former.certificate], ...(stamp && { stamp }) };
  const [report] = await verify(await signed(emptyPdf(), formerClerk, parts));
  expect(report).toMatchObject({ status: 'valid', certificate: { trust: 'trusted', expired: true } });
  expect(report?.messages.includes(NO_PROOF)).toBe(isUnproved);
});

const clock = issue('Clock', { by: root, uses: [OID.timeStamping] });
const STAMPED_ON = new Date('2026-02-01T08:00:00Z');

test.each<[string, Identity, boolean, Date]>([
  ['an authority for time stamps', clock, true, STAMPED_ON],
  ['one that nobody knows', issue('My clock', { uses: [OID.timeStamping] }), false, SIGNED_ON],
  ['a certificate made for something else', mayor, false, SIGNED_ON],
])('the date that a time stamp of %s gives', async (_case, authority, timestamped, date) => {
  const stamp = (signature: Uint8Array) => stampData(authority, signature, STAMPED_ON);
  const [report] = await verify(await signed(emptyPdf(), mayor, { stamp }));
  expect(report).toMatchObject({ status: 'valid', timestamped, signedAt: date.toISOString() });
});

/** A time stamp of the whole document. */
async function stamped(pdf: Uint8Array) {
  const prepared = await prepareSignature({ pdf }, { name: '', email: '', date: SIGNED_ON, reserved: 6000 });
  fillContents(prepared, stampData(clock, joinBytes(signedPieces(prepared)), STAMPED_ON));
  return joinBytes([prepared.file, prepared.update]);
}

const withStamp = { stamp: (signature: Uint8Array) => stampData(clock, signature, STAMPED_ON) };
const [EARLIER, LATER] = [new Date('2026-01-31'), new Date('2026-02-02')];

test.each<[string, Date, () => Promise<Uint8Array>, SignatureReport['status']]>([
  ['before a revocation, as its time stamp proves', LATER, () => signed(emptyPdf(), mayor, withStamp), 'valid'],
  ['before it, as one of the document proves', LATER, async () => stamped(await signed(emptyPdf())), 'valid'],
  ['after it', EARLIER, () => signed(emptyPdf(), mayor, withStamp), 'invalid'],
  ['before it, as only the signer says', new Date('2026-04-01'), () => signed(emptyPdf()), 'invalid'],
])('a document signed %s', async (_case, revokedOn, make, status) => {
  const crls = [revocationList(office, [[mayor, revokedOn]])];
  const [report] = await verify(await addToSecurityStore(await make(), { certificates: [], ocsps: [], crls }));
  expect(report).toMatchObject({ status, revocation: { status: 'revoked', source: 'CRL' } });
});

test.each<[string, readonly [Identity, Date][], SignatureReport['status'], string]>([
  ['is revoked', [[office, EARLIER]], 'invalid', 'Le certificat de Office a été révoqué par son autorité.'],
  ['is not', [], 'valid', 'Signature valide de Mayor'],
])('a signature is as good as the authority above its signer, who %s', async (_case, revoked, status, message) => {
  const crls = [revocationList(office, []), revocationList(root, revoked)];
  const [report] = await verify(
    await addToSecurityStore(await signed(emptyPdf()), { certificates: [], ocsps: [], crls }),
  );
  expect([report?.status, report?.messages[0]]).toEqual([status, expect.stringContaining(message)]);
});

test('a time stamp of the whole document is none once the document has changed', async () => {
  const pdf = await stamped(emptyPdf());
  const stamp = { kind: 'timestamp', timestamped: true, signedAt: STAMPED_ON.toISOString() };
  expect(await verify(pdf)).toMatchObject([{ ...stamp, status: 'valid' }]);
  expect(await verify(replaced(pdf, '595 842', '595 843'))).toMatchObject([{ status: 'invalid', timestamped: false }]);
});

test('a signature outlasts a revision of the document, and holds for the version before', async () => {
  const file = await signed(handmade('A B'));
  const { bytes: next } = await (await opened(file)).save([1, 0]);
  for (const [document, status] of [
    [next, 'altered'],
    [file, 'valid'],
  ] as const) {
    const appended = await appendRevision(file, document, 'Relu', { keepsSignatures: true });
    if ('refusal' in appended) throw new Error(appended.refusal);
    const revised = joinBytes([file, appended.update]);
    const [report] = await verify(revised);
    expect(report).toMatchObject({ status, integrity: true, signatureValid: true, signedLength: file.length });
    expect(pdfReaders(revised).pages()).toEqual(document === next ? ['B', 'A'] : ['A', 'B']);
  }
});

/** Its page inherits what it needs, and hangs on a node of its own. */
async function withPageTree() {
  const doc = await openPdf(handmade('A'));
  const [page] = doc.getPages();
  const root = entryAt(doc.catalog, 'Pages');
  const Parent = doc.context.register(doc.context.obj({ Type: 'Pages', Kids: [page?.ref], Count: 1, Parent: root }));
  setEntry(dictAt(doc.catalog, 'Pages') as PDFDict, 'Kids', [Parent]);
  setEntry(page?.node as PDFDict, 'Parent', Parent);
  return savePdf(doc);
}

test.each([
  ['a page that inherits its size', () => handmade('A')],
  ['a page that has one of its own', () => handmade('A', { A: '/MediaBox[0 0 300 200]/Resources @resources' })],
  ['a tree of pages', withPageTree],
])('who only comments on a signed document with %s is not said to have changed pages', async (_, made) => {
  const file = await signed(await made());
  const { page, save } = await opened(file);
  const { bytes: next } = await save([page(0, { annotations: [note] })]);
  const appended = await appendRevision(file, next, 'Relu', { keepsSignatures: true });
  if ('refusal' in appended) throw new Error(appended.refusal);
  const revised = joinBytes([file, appended.update]);
  const [report] = await verify(revised);
  expect(report?.messages).toContain('Changé depuis la signature : des commentaires.');
  expect(pdfReaders(revised).pages()).toEqual(['A']);
});
