// Reads a signature (RFC 5652), with what its signer says of himself.
import { t } from '../../i18n';
import { type Certificate, tryCertificate } from '../certificates/certificate';
import { HASHES, type Hash, OID, SIGNATURE_HASHES } from '../der/oids';
import { children, contentOf, octets, oidOf, rawOf, readTlv, type Tlv, timeOf } from '../der/readDer';

export interface ParsedCms {
  eContentType: string;
  /** Null when the signature stands apart from what it signs. */
  eContent: Uint8Array | null;
  /** The certificates that came with the signature; what is unreadable is left out. */
  certificates: Certificate[];
  signer: CmsSigner;
}

/** How a message names a certificate: by its issuer and number as they are encoded, or by its key. */
export type CertificateId = { issuerName: Uint8Array; serial: Uint8Array } | { keyId: Uint8Array };

export interface CmsSigner {
  id: CertificateId;
  digestOid: string;
  /** Undefined for one that isn't known here. */
  hash: Hash | undefined;
  sigAlgOid: string;
  signature: Uint8Array;
  /** As they are signed: with the tag of a SET. Null when the content itself is signed. */
  signedAttrs: Uint8Array | null;
  messageDigest: Uint8Array | null;
  /** In milliseconds since 1970. */
  signingTime: number | null;
  /** An authority's word for the time, a whole signature of its own. */
  timeStampToken: Uint8Array | null;
  /** The digest of the certificate that the signer means. */
  certHash: { hash: Hash; value: Uint8Array } | null;
}

const SHA256 = HASHES.get(OID.sha256) as Hash;
const SHA1 = HASHES.get(OID.sha1) as Hash;

/** Fails with a piece of a sentence that says why it is none. */
export function parseCms(der: Uint8Array): ParsedCms {
  const [type, content] = children(der, readTlv(der));
  if (!type || !content || oidOf(der, type) !== OID.signedData)
    throw new Error(t('ce n’est pas une signature CMS (SignedData)'));
  const [, , encapsulated, ...rest] = children(der, first(der, content));
  const [contentType, inner] = children(der, required(encapsulated));
  const infos = rest.find(({ tag }) => tag === 0x31);
  const info = infos && children(der, infos)[0];
  if (!info) throw new Error(t('aucun signataire dans la signature'));
  const attached = rest.filter(({ tag }) => tag === 0xa0).flatMap(set => children(der, set));
  return {
    eContentType: oidOf(der, required(contentType)),
    eContent: inner ? octets(der, first(der, inner)) : null,
    certificates: attached.flatMap(({ tag, ...item }) =>
      tag === 0x30 ? (tryCertificate(rawOf(der, { tag, ...item })) ?? []) : [],
    ),
    signer: readSigner(der, info),
  };
}

function readSigner(der: Uint8Array, info: Tlv): CmsSigner {
  const [, id, digest, ...rest] = children(der, info);
  const attributes = rest[0]?.tag === 0xa0 ? rest.shift() : undefined;
  const [algorithm, signature, unsigned] = rest;
  const signed = attributesIn(der, attributes);
  // A copy, since its tag is another one where it is signed. The `slice` of a Buffer would be none.
  const signedAttrs = attributes ? Uint8Array.from(rawOf(der, attributes)) : null;
  if (signedAttrs) signedAttrs[0] = 0x31;
  const [messageDigest, signingTime] = [signed.get(OID.messageDigest), signed.get(OID.signingTime)];
  const digestOid = oidOf(der, first(der, required(digest)));
  const token = attributesIn(der, unsigned?.tag === 0xa1 ? unsigned : undefined).get(OID.timeStampToken);
  return {
    id: readId(der, required(id)),
    digestOid,
    hash: hashNamed(digestOid),
    sigAlgOid: oidOf(der, first(der, required(algorithm))),
    signature: octets(der, required(signature)),
    signedAttrs,
    messageDigest: messageDigest ? octets(der, messageDigest) : null,
    signingTime: signingTime ? timeOf(der, signingTime) : null,
    timeStampToken: token ? rawOf(der, token) : null,
    certHash: certHashIn(der, signed),
  };
}

/** Some programs name the algorithm of the whole signature where that of its digest belongs. */
const hashNamed = (oid: string) => HASHES.get(oid) ?? SIGNATURE_HASHES.get(oid);

export function readId(der: Uint8Array, id: Tlv): CertificateId {
  if (id.tag !== 0x30) return { keyId: contentOf(der, id) };
  const [issuer, serial] = children(der, id);
  return { issuerName: rawOf(der, required(issuer)), serial: contentOf(der, required(serial)) };
}

/** The signature's attributes, each with its first value. */
function attributesIn(der: Uint8Array, set: Tlv | undefined) {
  const values = new Map<string, Tlv>();
  for (const attribute of set ? children(der, set) : []) {
    const [type, list] = children(der, attribute);
    const value = list && children(der, list)[0];
    if (type && value) values.set(oidOf(der, type), value);
  }
  return values;
}

/** Of the two versions of this attribute, only the second names its digest. */
function certHashIn(der: Uint8Array, signed: ReadonlyMap<string, Tlv>): CmsSigner['certHash'] {
  const [old, current] = [signed.get(OID.signingCertificate), signed.get(OID.signingCertificateV2)];
  const value = current ?? old;
  if (!value) return null;
  const [head, next] = children(der, first(der, first(der, value)));
  const names = current && head?.tag === 0x30 && next ? hashNamed(oidOf(der, first(der, head))) : undefined;
  const digest = current && head?.tag === 0x30 ? next : head;
  return { hash: names ?? (current ? SHA256 : SHA1), value: octets(der, required(digest)) };
}

const first = (der: Uint8Array, item: Tlv) => required(children(der, item)[0]);

function required(item: Tlv | undefined): Tlv {
  if (!item) throw new Error(t('structure ASN.1 tronquée'));
  return item;
}
