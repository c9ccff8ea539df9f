import { findWord } from '../../../core/pdf/strings';
import { type FoundSignature, findSignatures, isBlank, signedEnd } from '../../../core/signing/findSignatures';
import type { SignatureReport, SignatureStatus, VerifyOptions } from '../../../core/signing/report';
import { type Certificate, tryCertificate } from '../certificates/certificate';
import { OID } from '../der/oids';
import { checkSignature, type SignatureCheck } from './checkSignature';
import { type Judgement, judgeCertificate, type QualifiedAuthority, type TrustSources } from './judgeCertificate';
import { messagesOf, type Revocation } from './messages';
import { type SigningTime, signingTime } from './signingTime';

/** Certificates that the user of this workstation trusts himself. */
export interface ApprovedCertificate {
  der: Uint8Array;
  /** It vouches for what it has issued, too. */
  root: boolean;
}

interface CheckedSignature {
  found: FoundSignature;
  check: SignatureCheck;
  time: SigningTime;
  judged: Judgement | undefined;
  /** Where its revision ends. */
  end: number;
}

/** Checks every signature of a file as it is stored. What is wrong with one stands in its report. */
export async function verifySignatures(
  pdf: Uint8Array,
  options: VerifyOptions,
  approved: readonly ApprovedCertificate[],
  qualified: readonly QualifiedAuthority[] = [],
): Promise<SignatureReport[]> {
  const sources = { approved: approved.flatMap(readApproved), qualified };
  const checked = (await findSignatures(pdf)).map(found => checkWithTrust(pdf, found, sources));
  return Promise.all(checked.map((signature, index) => reportOn(pdf, signature, index, checked, options)));
}

const readApproved = ({ der, root }: ApprovedCertificate) => {
  const certificate = tryCertificate(der);
  return certificate ? [{ certificate, root }] : [];
};

function checkWithTrust(pdf: Uint8Array, found: FoundSignature, sources: TrustSources): CheckedSignature {
  const check = checkSignature(pdf, found);
  const time = signingTime(check, found, sources);
  const { signer, cms } = check;
  const judged = signer && judgeCertificate(signer, cms?.certificates ?? [], time.at, sources);
  return { found, check, time, judged, end: signedEnd(found.byteRange) };
}

async function reportOn(
  pdf: Uint8Array,
  { found, check, time, judged, end }: CheckedSignature,
  index: number,
  all: readonly CheckedSignature[],
  { validityAt }: VerifyOptions,
): Promise<SignatureReport> {
  const { cms, signer, integrity, signatureValid, digestAlgorithm } = check;
  const certificate = judged?.report ?? null;
  const kind = (cms ? cms.eContentType === OID.tstInfo : found.subFilter === 'ETSI.RFC3161')
    ? 'timestamp'
    : 'signature';
  const isFollowed = !isBlank(pdf, end);
  const laterRevisions = countEnds(pdf, end);
  const revocation: Revocation | undefined = undefined;
  const isOutdated = validityAt === 'now' && kind === 'signature' && isOutside(judged);
  const status = statusOf(check, isFollowed, isOutdated);
  const messages = messagesOf({
    status,
    kind,
    declaredName: found.name,
    certification: found.certification,
    check,
    time,
    judged,
    isFollowed,
    laterRevisions,
    laterSigners: [],
    revocation,
    isOutdated,
  });
  return {
    field: found.field || `Signature ${index + 1}`,
    page: found.page,
    kind,
    subFilter: found.subFilter,
    signedAt: time.at === null ? null : new Date(time.at).toISOString(),
    timestamped: time.isProved,
    reason: found.reason,
    location: found.location,
    contactInfo: found.contactInfo,
    digestAlgorithm,
    integrity,
    signatureValid,
    coversWholeFile: !isFollowed,
    laterRevisions,
    certificate,
    status,
    messages,
    ...(found.certification && { certification: found.certification }),
    ...(time.authority && { timestampAuthority: time.authority.report }),
    ...(time.certificates && { timestampCertificates: time.certificates.map(asBase64) }),
    ...(signer &&
      cms && { certificates: [signer, ...cms.certificates.filter(other => other !== signer)].map(asBase64) }),
    ...(cms && !check.undecided && { signedLength: end }),
  };
}

function statusOf(check: SignatureCheck, isFollowed: boolean, isOutdated: boolean): SignatureStatus {
  if (check.undecided) return 'unknown';
  if (!check.integrity || !check.signatureValid || check.stamp === 'noAuthority') return 'invalid';
  if (isOutdated) return 'unknown';
  return isFollowed ? 'modified' : 'valid';
}

const asBase64 = ({ der }: Certificate) => Buffer.from(der).toString('base64');

function isOutside(judged: Judgement | undefined): boolean {
  if (!judged) return false;
  const { validFrom, validTo } = judged.report;
  return Date.now() < Date.parse(validFrom) || Date.now() > Date.parse(validTo);
}

function countEnds(pdf: Uint8Array, from: number): number {
  let count = 0;
  for (let at = findWord(pdf, '%%EOF', from); at >= 0; at = findWord(pdf, '%%EOF', at + 1)) count++;
  return count;
}
