import { fromHex, latin1, sameBytes } from '../../../core/pdf/strings';
import { type FoundSignature, leftOut, signedEnd } from '../../../core/signing/findSignatures';
import { reasonOf } from '../../../shared/reasonOf';
import { t } from '../../i18n';
import type { Certificate } from '../certificates/certificate';
import { digestOf, hasKnownKey, isMeant, isSignedBy } from '../cms/isSignedBy';
import { type ParsedCms, parseCms } from '../cms/parseCms';
import { signerCertificate } from '../cms/signerCertificate';
import { knowsAlgorithm } from '../cms/verifySignature';
import { HASHES, type Hash, OID } from '../der/oids';
import { readTlv } from '../der/readDer';
import { readTimestampToken, type TimestampFault, type TimestampToken } from '../servers/timestampToken';

/** What can be said of a signature without asking who the signer is. */
export interface SignatureCheck {
  /** Of a kind that can't be judged here. */
  undecided: boolean;
  /** Empty when the signature could not even be read. */
  digestAlgorithm: string;
  /** The document is what was signed. */
  integrity: boolean;
  /** The document was signed with the key of this certificate. */
  signatureValid: boolean;
  /** What went wrong on the way. */
  notes: string[];
  cms?: ParsedCms;
  signer?: Certificate;
  /** Of a time stamp of the whole document. */
  stamp?: TimestampToken | TimestampFault;
}

const SHA1 = HASHES.get(OID.sha1) as Hash;

const UNREAD: SignatureCheck = {
  undecided: false,
  digestAlgorithm: '',
  integrity: false,
  signatureValid: false,
  notes: [],
};

/** `known` are certificates that the document brings along. */
export function checkSignature(pdf: Uint8Array, found: FoundSignature, known: readonly Certificate[]): SignatureCheck {
  const { byteRange, subFilter } = found;
  const digits = isWhole(pdf, found) && leftOut(pdf, byteRange);
  if (!digits)
    return {
      ...UNREAD,
      notes: [t('Plages signées (/ByteRange) incohérentes avec le fichier : la signature ne peut pas être contrôlée.')],
    };
  if (subFilter === 'adbe.x509.rsa_sha1')
    return {
      ...UNREAD,
      undecided: true,
      notes: [
        t(
          'Ce format de signature ancien (adbe.x509.rsa_sha1) n’est pas pris en charge : vérifiez cette signature avec un autre lecteur PDF.',
        ),
      ],
    };
  const [, open = 0, close = 0] = byteRange;
  try {
    const whole = fromHex(latin1(digits));
    // Zeros fill the rest of its place.
    const cms = parseCms(whole.subarray(0, readTlv(whole).end));
    return checkCms(cms, known, whole, [pdf.subarray(0, open), pdf.subarray(close, signedEnd(byteRange))]);
  } catch (error) {
    return { ...UNREAD, notes: [t('Signature illisible : {x}.', { x: reasonOf(error) })] };
  }
}

/** All of the revision is signed, but for the signature itself. */
const isWhole = (pdf: Uint8Array, { byteRange, isOwnRange }: FoundSignature) =>
  isOwnRange &&
  byteRange.length === 4 &&
  byteRange.every(number => Number.isSafeInteger(number) && number >= 0) &&
  byteRange[0] === 0 &&
  signedEnd(byteRange) <= pdf.length;

function checkCms(
  cms: ParsedCms,
  known: readonly Certificate[],
  whole: Uint8Array,
  signed: readonly Uint8Array[],
): SignatureCheck {
  const { signer: info, eContent } = cms;
  const { hash } = info;
  const read = { ...UNREAD, cms, digestAlgorithm: hash?.label ?? info.digestOid };
  const undecided = (note: string) => ({ ...read, undecided: true, notes: [note] });
  if (!hash) return undecided(t("Algorithme d'empreinte inconnu ({oid}).", { oid: info.digestOid }));
  const signer = signerCertificate(cms) ?? signerCertificate({ ...cms, certificates: [...known] });
  if (!knowsAlgorithm(info.sigAlgOid) || (signer && !hasKnownKey(signer)))
    return undecided(t('Algorithme de signature inconnu ({oid}).', { oid: info.sigAlgOid }));

  const stamp =
    cms.eContentType === OID.tstInfo ? readTimestampToken(whole, name => digestOf(name, signed)) : undefined;
  const isSigned = !!signer && isSignedBy(signer, info, eContent ? [eContent] : signed);
  const expected = eContent ?? info.messageDigest;
  const integrity = stamp
    ? stamp !== 'otherData' && stamp !== 'unreadable'
    : expected
      ? sameBytes(digestOf(eContent ? SHA1 : hash, signed), expected)
      : isSigned;
  const check = { ...read, integrity, ...(stamp && { stamp }) };
  if (!signer)
    return {
      ...check,
      // Certificates aren't signed: without its own, an honest signature is no forgery.
      undecided: integrity || !expected,
      notes: [t('Le certificat du signataire n’est pas joint à la signature : son auteur ne peut pas être contrôlé.')],
    };
  const isNamed = isMeant(signer, info);
  const notes = isNamed
    ? []
    : [t('Le certificat joint n’est pas celui que la signature désigne (attribut signing-certificate).')];
  return { ...check, signer, signatureValid: isSigned && isNamed, notes };
}
