// A time stamp (RFC 3161): what an authority has signed to say that something was there at that time.
import { latin1, sameBytes } from '../../../core/pdf/strings';
import { type Certificate, isValidAt } from '../certificates/certificate';
import { isMeant, isSignedBy } from '../cms/isSignedBy';
import { parseCms } from '../cms/parseCms';
import { signerCertificate } from '../cms/signerCertificate';
import { HASHES, type Hash, OID } from '../der/oids';
import { children, contentOf, octets, oidOf, readTlv, type Tlv } from '../der/readDer';

export interface TimestampToken {
  /** In milliseconds since 1970. */
  time: number;
  /** The authority's own certificate. */
  signer: Certificate;
  /** Other certificates that came with the time stamp. */
  others: Certificate[];
  /** The number by which the one who asked knows the answer again. */
  nonce: Uint8Array | null;
}

/** Why something is no time stamp of what it should cover. */
export type TimestampFault =
  | 'unreadable'
  | 'otherContent'
  | 'otherData'
  | 'noDate'
  /** The signature of the time stamp is wrong. */
  | 'forged'
  /** The certificate isn't made for time stamps, or wasn't valid at that time. */
  | 'noAuthority';

/**
 * Checks a time stamp all but for the trust in its authority. `digestOf` gives the digest of what it should cover: the
 * value of a signature, or the signed bytes of a document.
 */
export function readTimestampToken(
  token: Uint8Array,
  digestOf: (hash: Hash) => Uint8Array,
): TimestampToken | TimestampFault {
  try {
    const cms = parseCms(token);
    const { eContent, eContentType, signer, certificates } = cms;
    if (eContentType !== OID.tstInfo || !eContent) return 'otherContent';
    const { hash, imprint, time, nonce } = readInfo(eContent);
    if (!hash || !sameBytes(imprint, digestOf(hash))) return 'otherData';
    if (time === null) return 'noDate';
    const authority = signerCertificate(cms);
    if (!authority || !isSignedBy(authority, signer, [eContent]) || !isMeant(authority, signer)) return 'forged';
    if (!mayStamp(authority, time)) return 'noAuthority';
    return { time, signer: authority, others: certificates.filter(other => other !== authority), nonce };
  } catch {
    return 'unreadable';
  }
}

function readInfo(info: Uint8Array) {
  const [, , imprint, , time, ...rest] = children(info, readTlv(info)) as [Tlv, Tlv, Tlv, Tlv, Tlv, ...Tlv[]];
  const [algorithm, digest] = children(info, imprint) as [Tlv, Tlv];
  const nonce = rest.find(({ tag }) => tag === 0x02);
  return {
    hash: HASHES.get(oidOf(info, children(info, algorithm)[0] as Tlv)),
    imprint: octets(info, digest),
    time: generalizedTime(latin1(contentOf(info, time))),
    nonce: nonce ? contentOf(info, nonce) : null,
  };
}

const TIME = /^(\d{4})(\d\d)(\d\d)(\d\d)(\d\d)(\d\d)(?:[.,](\d+))?Z$/;

/** In milliseconds since 1970. Time stamps know one form only, in universal time. */
function generalizedTime(text: string): number | null {
  const [, year, month, day, hour, minute, second, fraction = '0'] = TIME.exec(text) ?? [];
  if (!year) return null;
  const whole = Date.parse(`${year}-${month}-${day}T${hour}:${minute}:${second}Z`);
  return Number.isNaN(whole) ? null : whole + Math.round(Number(`0.${fraction}`) * 1000);
}

/** Made for nothing else: any other certificate would let its thief sign in the past. */
const mayStamp = ({ x509 }: Certificate, time: number) =>
  x509.keyUsage?.join() === OID.timeStamping && isValidAt(x509, time);
