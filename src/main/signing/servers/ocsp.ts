// Asks an authority about one certificate (RFC 6960).
import { createHash } from 'node:crypto';
import { latin1, sameBytes } from '../../../core/pdf/strings';
import { t } from '../../i18n';
import { type Certificate, issuedBy, tryCertificate } from '../certificates/certificate';
import { readExtensions } from '../certificates/extensions';
import { verifySignature } from '../cms/verifySignature';
import { HASHES, type Hash, OID } from '../der/oids';
import { children, contentOf, octets, oidOf, rawOf, readTlv, requiredTime, type Tlv, timeOf } from '../der/readDer';
import { der, nothing, octetString, oid, sequence } from '../der/writeDer';
import { isWebAddress } from './download';
import { NoStatement, type Statement } from './statement';

const DAY_MS = 86_400_000;

/** Where its authority answers. Only the first address counts. */
export function ocspUrl({ extension }: Certificate): string | undefined {
  const access = extension(OID.authorityInfoAccess);
  if (!access) return undefined;
  for (const item of children(access, readTlv(access))) {
    const [method, location] = children(access, item);
    if (method && location?.tag === 0x86 && oidOf(access, method) === OID.ocsp) {
      const address = latin1(contentOf(access, location));
      return isWebAddress(address) ? address : undefined;
    }
  }
  return undefined;
}

/** All responders know SHA-1, which protects nothing here. */
export function ocspRequest({ serial }: Certificate, { subjectName, publicKeyBits }: Certificate) {
  const sha1 = (data: Uint8Array) => octetString(createHash('sha1').update(data).digest());
  const algorithm = sequence(oid(OID.sha1), nothing());
  const certificateId = sequence(algorithm, sha1(subjectName), sha1(publicKeyBits), der(0x02, serial));
  return sequence(sequence(sequence(sequence(certificateId))));
}

/** Fails for an answer that doesn't come from the authority, or says nothing of the certificate. */
export function readOcsp(response: Uint8Array, certificate: Certificate, issuer: Certificate): Statement {
  const [status, body] = children(response, readTlv(response)) as [Tlv, Tlv];
  const code = contentOf(response, status)[0];
  if (code !== 0) throw new NoStatement(t('répondeur OCSP en erreur (code {status})', { status: code ?? '?' }));
  const basic = octets(response, children(response, children(response, body)[0] as Tlv)[1] as Tlv);
  const [data, algorithm, signature, attached] = children(basic, readTlv(basic)) as [Tlv, Tlv, Tlv, Tlv?];
  const parts = children(basic, data);
  // Only a version other than the first is written.
  if (parts[0]?.tag === 0xa0) parts.shift();
  const [, produced, answers] = parts as [Tlv, Tlv, Tlv];
  const saidAt = requiredTime(basic, produced);

  const certificates = attached ? children(basic, children(basic, attached)[0] as Tlv) : [];
  const responders = certificates
    .flatMap(item => tryCertificate(rawOf(basic, item)) ?? [])
    .filter(responder => mayAnswer(responder, issuer, saidAt));
  const value = contentOf(basic, signature).subarray(1);
  const algorithmId = oidOf(basic, children(basic, algorithm)[0] as Tlv);
  const isSigned = [issuer, ...responders].some(({ x509 }) =>
    verifySignature(algorithmId, 'sha256', rawOf(basic, data), x509.publicKey, value),
  );
  if (!isSigned) throw new NoStatement(t('réponse OCSP non signée par l’autorité'));

  for (const answer of children(basic, answers)) {
    const [id, state, from, ...rest] = children(basic, answer) as [Tlv, Tlv, Tlv, ...Tlv[]];
    if (!isAbout(basic, id, certificate, issuer)) continue;
    const until = rest.find(({ tag }) => tag === 0xa0);
    const revoked = state.tag === 0xa1;
    return {
      source: 'OCSP',
      status: revoked ? 'revoked' : state.tag === 0x80 ? 'good' : 'unknown',
      revokedAt: revoked ? timeOf(basic, children(basic, state)[0] as Tlv) : null,
      saidAt,
      from: requiredTime(basic, from),
      // Without it there is always a newer one.
      until: until ? requiredTime(basic, children(basic, until)[0] as Tlv) : saidAt + DAY_MS,
      remembersFrom: archiveCutoff(
        basic,
        rest.find(({ tag }) => tag === 0xa1),
      ),
    };
  }
  throw new NoStatement(t('le certificat demandé est absent de la réponse OCSP'));
}

/** An authority may let somebody else answer, if it says so in his certificate. */
const mayAnswer = (responder: Certificate, issuer: Certificate, at: number) =>
  !!responder.x509.keyUsage?.includes(OID.ocspSigning) &&
  at >= Date.parse(responder.x509.validFrom) &&
  at <= Date.parse(responder.x509.validTo) &&
  issuedBy(responder, issuer);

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

function archiveCutoff(bytes: Uint8Array, item: Tlv | undefined): number {
  const extensions = readExtensions(bytes, item && children(bytes, item)[0]);
  const cutoff = extensions.find(({ id }) => id === OID.archiveCutoff)?.value;
  return (cutoff && timeOf(cutoff, readTlv(cutoff))) ?? Infinity;
}
