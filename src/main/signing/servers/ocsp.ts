// Asks an authority about one certificate (RFC 6960).
import { createHash } from 'node:crypto';
import { sameBytes } from '../../../core/pdf/strings';
import { t } from '../../i18n';
import { type Certificate, issuedBy, isValidAt, tryCertificate } from '../certificates/certificate';
import { readExtensions } from '../certificates/extensions';
import { verifySignature } from '../cms/verifySignature';
import { HASHES, type Hash, OID } from '../der/oids';
import { children, contentOf, octets, oidOf, rawOf, readTlv, requiredTime, type Tlv, timeOf } from '../der/readDer';
import { der, nothing, octetString, oid, sequence } from '../der/writeDer';
import { accessAddresses } from './accessAddresses';
import { isWebAddress } from './download';
import { NoStatement, type Statement } from './statement';

const DAY_MS = 86_400_000;
/** Its own certificate comes with nearly each answer, before all others. A forger could attach thousands. */
const MOST_RESPONDERS = 20;

/** Where its authority answers. Only the first address counts. */
export const ocspUrl = (certificate: Certificate) =>
  accessAddresses(certificate, OID.ocsp).slice(0, 1).find(isWebAddress);

/** All responders know SHA-1, which protects nothing here. */
export function ocspRequest({ serial }: Certificate, { subjectName, publicKeyBits }: Certificate) {
  const sha1 = (data: Uint8Array) => octetString(createHash('sha1').update(data).digest());
  const algorithm = sequence(oid(OID.sha1), nothing());
  const certificateId = sequence(algorithm, sha1(subjectName), sha1(publicKeyBits), der(0x02, serial));
  return sequence(sequence(sequence(sequence(certificateId))));
}

/**
 * Fails for an answer that doesn't come from the authority, or says nothing of the certificate. The responder's own
 * certificate comes with the answer, or is among those that are `known`.
 */
export function readOcsp(
  response: Uint8Array,
  certificate: Certificate,
  issuer: Certificate,
  known: readonly Certificate[] = [],
): Statement {
  const basic = basicResponse(response);
  const [data, algorithm, signature, attached] = children(basic, readTlv(basic)) as [Tlv, Tlv, Tlv, Tlv?];
  const parts = children(basic, data);
  // Only a version other than the first is written.
  if (parts[0]?.tag === 0xa0) parts.shift();
  const [, produced, answers] = parts as [Tlv, Tlv, Tlv];
  const saidAt = requiredTime(basic, produced);

  // A document can hold the answers about hundreds of signers: signatures take longest to check.
  const answer = children(basic, answers).find(item =>
    isAbout(basic, children(basic, item)[0] as Tlv, certificate, issuer),
  );
  if (!answer) throw new NoStatement(t('le certificat demandé est absent de la réponse OCSP'));

  const own = attached ? children(basic, children(basic, attached)[0] as Tlv) : [];
  const others = [...own.flatMap(item => tryCertificate(rawOf(basic, item)) ?? []), ...known];
  const responders = others.filter(isResponder).slice(0, MOST_RESPONDERS);
  const algorithmId = oidOf(basic, children(basic, algorithm)[0] as Tlv);
  const value = contentOf(basic, signature).subarray(1);
  const isSigned = ({ x509 }: Certificate) =>
    verifySignature(algorithmId, 'sha256', rawOf(basic, data), x509.publicKey, value);
  if (!isSigned(issuer) && !responders.some(other => isSigned(other) && mayAnswer(other, issuer, saidAt)))
    throw new NoStatement(t('réponse OCSP non signée par l’autorité'));
  return readAnswer(basic, answer, saidAt);
}

function basicResponse(response: Uint8Array): Uint8Array {
  const [status, body] = children(response, readTlv(response)) as [Tlv, Tlv];
  const code = contentOf(response, status)[0];
  if (code !== 0) throw new NoStatement(t('répondeur OCSP en erreur (code {status})', { status: code ?? '?' }));
  const [, basic] = children(response, children(response, body)[0] as Tlv) as [Tlv, Tlv];
  return octets(response, basic);
}

function readAnswer(bytes: Uint8Array, answer: Tlv, saidAt: number): Statement {
  const [, state, from, ...rest] = children(bytes, answer) as [Tlv, Tlv, Tlv, ...Tlv[]];
  const [until, extensions] = [0xa0, 0xa1].map(wanted => {
    const item = rest.find(({ tag }) => tag === wanted);
    return item && children(bytes, item)[0];
  });
  const isRevoked = state.tag === 0xa1;
  const cutoff = readExtensions(bytes, extensions).find(({ id }) => id === OID.archiveCutoff)?.value;
  return {
    source: 'OCSP',
    status: isRevoked ? 'revoked' : state.tag === 0x80 ? 'good' : 'unknown',
    revokedAt: isRevoked ? timeOf(bytes, children(bytes, state)[0] as Tlv) : null,
    saidAt,
    from: requiredTime(bytes, from),
    // Without it there is always a newer one.
    until: until ? requiredTime(bytes, until) : saidAt + DAY_MS,
    remembersFrom: (cutoff && timeOf(cutoff, readTlv(cutoff))) ?? Infinity,
  };
}

/** An authority may let somebody else answer, if it says so in his certificate. */
const isResponder = ({ x509 }: Certificate) => !!x509.keyUsage?.includes(OID.ocspSigning);
const mayAnswer = (responder: Certificate, issuer: Certificate, at: number) =>
  isValidAt(responder.x509, at) && issuedBy(responder, issuer);

/** A number alone names no certificate: each authority counts for itself. */
function isAbout(bytes: Uint8Array, id: Tlv, { serial }: Certificate, { subjectName, publicKeyBits }: Certificate) {
  const [algorithm, name, key, number] = children(bytes, id) as [Tlv, Tlv, Tlv, Tlv];
  const hash = HASHES.get(oidOf(bytes, children(bytes, algorithm)[0] as Tlv));
  const isDigest = (item: Tlv, data: Uint8Array, { name }: Hash) =>
    sameBytes(octets(bytes, item), createHash(name).update(data).digest());
  return (
    !!hash &&
    sameBytes(contentOf(bytes, number), serial) &&
    isDigest(name, subjectName, hash) &&
    isDigest(key, publicKeyBits, hash)
  );
}
