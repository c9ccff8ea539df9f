import { X509Certificate } from 'node:crypto';
import { latin1, sameBytes, utf16 } from '../../../core/pdf/strings';
import { OID } from '../der/oids';
import { children, contentOf, oidOf, rawOf, readTlv, type Tlv } from '../der/readDer';
import { readExtensions } from './extensions';

/** A certificate with the parts that signatures are about. */
export interface Certificate {
  /** As it was received: it is never encoded anew, or nobody would know it again. */
  der: Uint8Array;
  x509: X509Certificate;
  /** The content of the INTEGER, as it is encoded. */
  serial: Uint8Array;
  /** Names as they are encoded. */
  issuerName: Uint8Array;
  subjectName: Uint8Array;
  /** The whole of the SubjectPublicKeyInfo. */
  publicKeyInfo: Uint8Array;
  /** The key alone. */
  publicKeyBits: Uint8Array;
  /** The content of an extension. */
  extension(oid: string): Uint8Array | undefined;
  /** The extensions that whoever reads the certificate has to know. */
  critical: readonly string[];
}

/** Fails for what is none. */
export function parseCertificate(der: Uint8Array): Certificate {
  const x509 = new X509Certificate(der);
  if (Number.isNaN(Date.parse(x509.validFrom) + Date.parse(x509.validTo)))
    throw new Error('a certificate without dates');
  const whole = readTlv(der);
  const parts = children(der, children(der, whole)[0] as Tlv);
  // A certificate of the first version has no number for it.
  if (parts[0]?.tag === 0xa0) parts.shift();
  const [serial, , issuer, , subject, key, ...rest] = parts as [Tlv, Tlv, Tlv, Tlv, Tlv, Tlv, ...Tlv[]];
  // Node reads names that are written less strictly. Who can't be named here would end the check of all signatures.
  for (const name of [issuer, subject]) nameParts(rawOf(der, name));
  const list = rest.find(({ tag }) => tag === 0xa3);
  const extensions = readExtensions(der, list && children(der, list)[0]);
  return {
    der: rawOf(der, whole),
    x509,
    serial: contentOf(der, serial),
    issuerName: rawOf(der, issuer),
    subjectName: rawOf(der, subject),
    publicKeyInfo: rawOf(der, key),
    publicKeyBits: contentOf(der, children(der, key)[1] as Tlv).subarray(1),
    extension: oid => extensions.find(({ id }) => id === oid)?.value,
    critical: extensions.flatMap(({ id, critical }) => (critical ? id : [])),
  };
}

/** Undefined for what is none. */
export function tryCertificate(der: Uint8Array): Certificate | undefined {
  try {
    return parseCertificate(der);
  } catch {
    return undefined;
  }
}

/** A time in milliseconds since 1970. The dates may be those of a certificate or of its description. */
export const isValidAt = ({ validFrom, validTo }: { validFrom: string; validTo: string }, time: number) =>
  time >= Date.parse(validFrom) && time <= Date.parse(validTo);

/** Digital signature or non-repudiation, the first two bits; without the extension all is allowed. */
export function maySign(certificate: Certificate) {
  const usage = certificate.extension(OID.keyUsage);
  return !usage || !!((contentOf(usage, readTlv(usage))[1] ?? 0) & 0xc0);
}

/** By names, key identifiers and the signature itself. */
export function issuedBy({ x509 }: Certificate, { x509: issuer }: Certificate): boolean {
  try {
    return x509.checkIssued(issuer) && x509.verify(issuer.publicKey);
  } catch {
    return false;
  }
}

/** Whoever makes his own certificate isn't allowed to issue any: `issuedBy` would say no. */
export function isSelfSigned({ issuerName, subjectName, x509 }: Certificate): boolean {
  try {
    return sameBytes(issuerName, subjectName) && x509.verify(x509.publicKey);
  } catch {
    return false;
  }
}

/** What a name is made of, from the country down to the person. Most parts have one attribute. */
export const nameParts = (name: Uint8Array) =>
  children(name, readTlv(name)).map(part =>
    children(name, part).flatMap(attribute => {
      const [type, value] = children(name, attribute);
      return type && value ? { type: oidOf(name, type), text: textOf(name, value) } : [];
    }),
  );

/** The first attribute of this kind in a name; empty without one. */
export const nameField = (name: Uint8Array, oid: string) =>
  nameParts(name)
    .flat()
    .find(({ type }) => type === oid)?.text ?? '';

/** Whom a name means: a person, or else an organisation. */
export const nameShown = (name: Uint8Array) => nameField(name, OID.commonName) || nameField(name, OID.organization);

function textOf(bytes: Uint8Array, item: Tlv): string {
  const value = contentOf(bytes, item);
  if (item.tag === 0x1e) return utf16(value);
  // Four octets for each letter. No name has one that would need more than the last two.
  if (item.tag === 0x1c) return utf16(value.filter((_, at) => at % 4 > 1));
  if (item.tag !== 0x0c) return latin1(value);
  const text = new TextDecoder().decode(value);
  return text.includes('\ufffd') ? latin1(value) : text;
}
