// Looks a certificate up in the list of those that its authority has revoked (RFC 5280, 5).
import { latin1, sameBytes } from '../../../core/pdf/strings';
import { t } from '../../i18n';
import type { Certificate } from '../certificates/certificate';
import { readExtensions } from '../certificates/extensions';
import { verifySignature } from '../cms/verifySignature';
import { OID } from '../der/oids';
import { children, contentOf, oidOf, rawOf, readTlv, requiredTime, type Tlv, timeOf } from '../der/readDer';
import { webAddresses } from './download';
import { NoStatement, type Statement } from './statement';

const WEEK_MS = 7 * 86_400_000;
/** The reason of an entry that takes an earlier one back. */
const REMOVED_FROM_LIST = 8;

/** Where its authority publishes the list. */
export function crlUrls({ extension }: Certificate): string[] {
  const points = extension(OID.crlDistributionPoints);
  if (!points) return [];
  const names = children(points, readTlv(points)).flatMap(point => namesOf(points, point));
  return webAddresses(names.filter(name => name[0] === 0x86).map(name => latin1(contentOf(name, readTlv(name)))));
}

/** The names of a place where a list is published, as they are encoded. */
function namesOf(bytes: Uint8Array, point: Tlv): Uint8Array[] {
  const place = children(bytes, point).find(({ tag }) => tag === 0xa0);
  const names = place ? children(bytes, place).flatMap(names => children(bytes, names)) : [];
  return names.map(name => rawOf(bytes, name));
}

/** Fails for a list that isn't the authority's, or doesn't speak of this certificate. */
export function readCrl(crl: Uint8Array, certificate: Certificate, issuer: Certificate): Statement {
  const [list, algorithm, signature] = children(crl, readTlv(crl)) as [Tlv, Tlv, Tlv];
  const parts = children(crl, list);
  // Only a version other than the first is written.
  if (parts[0]?.tag === 0x02) parts.shift();
  const [, name, updated, ...rest] = parts as [Tlv, Tlv, Tlv, ...Tlv[]];
  // An authority may use one key under several names. A document can hold the long lists of many.
  const aboutOthers = () => new NoStatement(t('la liste de révocation ne porte pas sur ce certificat'));
  if (!sameBytes(rawOf(crl, name), issuer.subjectName)) throw aboutOthers();
  const algorithmId = oidOf(crl, children(crl, algorithm)[0] as Tlv);
  const value = contentOf(crl, signature).subarray(1);
  if (!verifySignature(algorithmId, 'sha256', rawOf(crl, list), issuer.x509.publicKey, value))
    throw new NoStatement(t('liste de révocation non signée par l’autorité'));

  const next = rest[0]?.tag === 0x30 || rest[0]?.tag === 0xa0 ? undefined : rest.shift();
  const entries = rest.find(({ tag }) => tag === 0x30);
  const wrapped = rest.find(({ tag }) => tag === 0xa0);
  const scope = readScope(crl, wrapped && children(crl, wrapped)[0], certificate);
  const revokedAt = entries ? findEntry(crl, entries, certificate, scope.isIndirect) : undefined;
  if (revokedAt === undefined && !scope.isComplete) throw aboutOthers();
  const from = requiredTime(crl, updated);
  return {
    source: 'CRL',
    status: revokedAt === undefined ? 'good' : 'revoked',
    revokedAt: revokedAt ?? null,
    saidAt: from,
    from,
    until: next ? requiredTime(crl, next) : from + WEEK_MS,
    remembersFrom: scope.remembersFrom,
  };
}

/** What a list is about. Who isn't on it may be on another one, unless it is complete for certificates like this. */
function readScope(crl: Uint8Array, list: Tlv | undefined, certificate: Certificate) {
  const extensions = readExtensions(crl, list);
  const valueAt = (wanted: string) => extensions.find(({ id }) => id === wanted)?.value;
  const limits = valueAt(OID.issuingDistributionPoint);
  const parts = limits ? children(limits, readTlv(limits)) : [];
  const hasFlag = (number: number) =>
    parts.some(({ tag, valueStart }) => tag === 0x80 + number && limits?.[valueStart] !== 0);
  const [ofUsers, ofAuthorities, indirect, ofAttributes] = [1, 2, 4, 5].map(hasFlag);
  const ofSomeReasons = parts.some(({ tag }) => tag === 0x83);
  const isUnknown = extensions.some(({ id, critical }) => critical && id !== OID.issuingDistributionPoint);
  const expired = valueAt(OID.expiredCertsOnCrl);
  return {
    isIndirect: !!indirect,
    isComplete:
      !isUnknown &&
      !(certificate.x509.ca ? ofUsers : ofAuthorities) &&
      !ofAttributes &&
      !ofSomeReasons &&
      (!limits || isPublishedFor(certificate, limits)),
    remembersFrom: (expired && timeOf(expired, readTlv(expired))) ?? Infinity,
  };
}

/** Large authorities cut their list up, and name in each certificate the part that it would be on. */
function isPublishedFor({ extension }: Certificate, limits: Uint8Array): boolean {
  const places = namesOf(limits, readTlv(limits));
  const points = extension(OID.crlDistributionPoints);
  if (!places.length || !points) return !places.length;
  const named = children(points, readTlv(points)).flatMap(point => namesOf(points, point));
  return places.some(place => named.some(name => sameBytes(place, name)));
}

/** When the certificate was revoked: null for a date that can't be read, undefined when it isn't there. */
function findEntry(crl: Uint8Array, entries: Tlv, { serial, issuerName }: Certificate, isIndirect: boolean) {
  let isOfIssuer = true;
  // A list may have a million entries: only what is needed of them is read.
  for (let at = entries.valueStart; at < entries.valueEnd; ) {
    const entry = readTlv(crl, at, entries.valueEnd);
    at = entry.end;
    const isNumber = sameBytes(contentOf(crl, readTlv(crl, entry.valueStart, entry.end)), serial);
    if (!isNumber && !isIndirect) continue;
    const [, date, more] = children(crl, entry) as [Tlv, Tlv, Tlv?];
    const extensions = readExtensions(crl, more);
    const other = extensions.find(({ id }) => id === OID.certificateIssuer)?.value;
    // The issuer of an entry counts for the following ones too.
    if (other) isOfIssuer = namesIssuer(other, issuerName);
    const reason = extensions.find(({ id }) => id === OID.reasonCode)?.value.at(-1);
    if (isNumber && isOfIssuer && reason !== REMOVED_FROM_LIST) return timeOf(crl, date);
  }
  return undefined;
}

const namesIssuer = (names: Uint8Array, issuer: Uint8Array) =>
  children(names, readTlv(names)).some(name => name.tag === 0xa4 && sameBytes(contentOf(names, name), issuer));
