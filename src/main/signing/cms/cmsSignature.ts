import { createHash } from 'node:crypto';
import type { SignatureFormat } from '../../../core/signing/request';
import { reasonOf } from '../../../shared/reasonOf';
import { t } from '../../i18n';
import type { Certificate } from '../certificates/certificate';
import { OID } from '../der/oids';
import { children, oidOf, readTlv, type Tlv } from '../der/readDer';
import { der, integer, nothing, octetString, oid, sequence, setOf, tagged, time } from '../der/writeDer';
import type { SigningIdentity } from '../keys/signingIdentity';
import { askTimestamp, type TimestampServer } from '../servers/timestamp';
import { verifySignature } from './verifySignature';

export interface CmsChoice {
  /** The SHA-256 of what is signed. */
  digest: Uint8Array;
  identity: SigningIdentity;
  date: Date;
  format: SignatureFormat;
  timestampServer?: TimestampServer | undefined;
  /** In bytes: a time stamp that doesn't fit is left out. */
  room: number;
}

export interface CmsResult {
  der: Uint8Array;
  /** What the server has certified, in ISO 8601. */
  timestamp: string | null;
  /** Why there is none though it was asked for. */
  timestampError?: string;
}

/** A signature that stands apart from what it signs (RFC 5652). A server that gives no time spoils nothing. */
export async function cmsSignature(choice: CmsChoice): Promise<CmsResult> {
  const { identity, timestampServer, room } = choice;
  const attributes = signedAttributes(choice);
  const signature = await signatureBy(identity, attributes);
  const whole = (token?: Uint8Array) => signedData(identity, attributes, signature, token);
  if (!timestampServer) return { der: whole(), timestamp: null };
  try {
    const { token, time: certified } = await askTimestamp(signature, timestampServer);
    const stamped = whole(token);
    if (stamped.length > room) throw new Error(t('Signature trop volumineuse pour la place réservée.'));
    return { der: stamped, timestamp: new Date(certified).toISOString() };
  } catch (error) {
    const timestampError = reasonOf(error);
    return { der: whole(), timestamp: null, timestampError };
  }
}

/** A card, or the program that asks it, could answer with the signature of something else. */
async function signatureBy({ certificate, sign }: SigningIdentity, data: Uint8Array) {
  const signature = await sign(data);
  if (verifySignature(OID.rsaEncryption, 'sha256', data, certificate.x509.publicKey, signature)) return signature;
  throw new Error(t('La signature obtenue ne correspond pas au certificat : réessayez.'));
}

const attribute = (type: string, value: Uint8Array) => sequence(oid(type), setOf(value));

/** As they are signed. The two formats differ in nothing else: one names the time, the other the certificate. */
function signedAttributes({ digest, identity: { certificate }, date, format }: CmsChoice) {
  const certificateHash = createHash('sha256').update(certificate.der).digest();
  return setOf(
    attribute(OID.contentType, oid(OID.data)),
    attribute(OID.messageDigest, octetString(digest)),
    format === 'cades'
      ? attribute(OID.signingCertificateV2, sequence(sequence(sequence(octetString(certificateHash)))))
      : attribute(OID.signingTime, time(date)),
  );
}

function signedData(
  { certificate, chain }: SigningIdentity,
  attributes: Uint8Array,
  signature: Uint8Array,
  token: Uint8Array | undefined,
) {
  const sha256 = sequence(oid(OID.sha256), nothing());
  const signedPart = attributes.slice();
  signedPart[0] = 0xa0;
  const signer = sequence(
    integer(Uint8Array.of(1)),
    sequence(certificate.issuerName, der(0x02, certificate.serial)),
    sha256,
    signedPart,
    signatureAlgorithm(certificate),
    octetString(signature),
    ...(token ? [tagged(1, attribute(OID.timeStampToken, token))] : []),
  );
  return sequence(
    oid(OID.signedData),
    tagged(
      0,
      sequence(
        integer(Uint8Array.of(1)),
        setOf(sha256),
        sequence(oid(OID.data)),
        tagged(0, ...chain.map(other => other.der)),
        setOf(signer),
      ),
    ),
  );
}

function signatureAlgorithm({ publicKeyInfo }: Certificate) {
  const [algorithm] = children(publicKeyInfo, readTlv(publicKeyInfo)) as [Tlv];
  const [key] = children(publicKeyInfo, algorithm) as [Tlv];
  return oidOf(publicKeyInfo, key) === OID.ecPublicKey
    ? sequence(oid(OID.ecdsaWithSha256))
    : sequence(oid(OID.rsaEncryption), nothing());
}
