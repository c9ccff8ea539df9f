import { findWord } from '../../../core/pdf/strings';
import { type FoundSignature, isBlank } from '../../../core/signing/findSignatures';
import type { RevocationReport, SignatureReport, SignatureStatus, VerifyOptions } from '../../../core/signing/report';
import { changesAfter } from '../../../core/signing/revisions/changesAfter';
import { type Certificate, isValidAt } from '../certificates/certificate';
import { OID } from '../der/oids';
import { isProvedForYears, revocationAt, type StoredProof } from '../servers/revocation';
import type { SignatureCheck } from './checkSignature';
import type { Judgement } from './judgeCertificate';
import { messagesOf, type Revocation, type Verdict } from './messages';
import type { SigningTime } from './signingTime';
import { unpackScan } from './unpackScan';

export interface CheckedSignature {
  found: FoundSignature;
  check: SignatureCheck;
  time: SigningTime;
  judged: Judgement | undefined;
  /** Where its revision ends. */
  end: number;
}

interface Case {
  pdf: Uint8Array;
  signature: CheckedSignature;
  index: number;
  /** The signatures of the document, in the order in which they were made. */
  all: readonly CheckedSignature[];
  stored: StoredProof;
  options: VerifyOptions;
}

export async function reportOn({ pdf, signature, index, all, stored, options }: Case): Promise<SignatureReport> {
  const { found, check, time, judged, end } = signature;
  const { cms, signer, integrity, signatureValid, digestAlgorithm } = check;
  const isStamp = cms ? cms.eContentType === OID.tstInfo : found.subFilter === 'ETSI.RFC3161';
  const isFollowed = !isBlank(pdf, end);
  const isGood = isSigned(check);
  const provedAt = provedTime(signature, all);
  const revocation = judged && (await revocationOf(judged, provedAt, stored, options.revocation));
  const verdict: Omit<Verdict, 'status'> = {
    kind: isStamp ? 'timestamp' : 'signature',
    declaredName: found.name,
    certification: found.certification,
    check,
    time,
    judged,
    later:
      isFollowed && isGood
        ? await changesAfter(pdf, end, {
            certification: found.certification,
            password: options.password,
            unpack: unpackScan,
          })
        : undefined,
    laterRevisions: countEnds(pdf, end),
    laterSigners: all.filter(other => other.end > end).map(nameOf),
    revocation,
    isAsked: options.revocation,
    isOutdated: options.validityAt === 'now' && !isStamp && isGood && !!judged && !isValidToday(judged),
  };
  const status = statusOf(verdict);
  // Without a proved time, nobody can say later that the certificates were still good.
  const isProved = isGood && judged && provedAt !== null && isProvedForYears(judged.chain, stored, new Date(provedAt));
  return {
    field: found.field || `Signature ${index + 1}`,
    page: found.page,
    kind: verdict.kind,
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
    laterRevisions: verdict.laterRevisions,
    certificate: judged?.report ?? null,
    status,
    messages: messagesOf({ ...verdict, status }),
    ...(found.certification && { certification: found.certification }),
    ...(time.authority && { timestampAuthority: time.authority.report }),
    ...(time.certificates && { timestampCertificates: time.certificates.map(asBase64) }),
    ...(signer &&
      cms && { certificates: [signer, ...cms.certificates.filter(other => other !== signer)].map(asBase64) }),
    ...(cms && { signedLength: end }),
    ...(isProved && { ltv: true }),
    ...(revocation && { revocation: plainRevocation(revocation) }),
  };
}

const isSigned = ({ undecided, integrity, signatureValid, stamp }: SignatureCheck) =>
  !undecided && integrity && signatureValid && stamp !== 'noAuthority';

function statusOf({ check, revocation, isOutdated, later }: Omit<Verdict, 'status'>): SignatureStatus {
  if (check.undecided) return 'unknown';
  if (!isSigned(check) || (revocation?.status === 'revoked' && !revocation.isHarmless)) return 'invalid';
  if (isOutdated) return 'unknown';
  return !later || later.harmless ? 'valid' : 'modified';
}

const nameOf = ({ judged, found }: CheckedSignature) => judged?.report.name || found.name || found.field || '?';
const asBase64 = ({ der }: Certificate) => Buffer.from(der).toString('base64');

const isValidToday = ({ report }: Judgement) => isValidAt(report, Date.now());

function countEnds(pdf: Uint8Array, from: number): number {
  let count = 0;
  for (let at = findWord(pdf, '%%EOF', from); at >= 0; at = findWord(pdf, '%%EOF', at + 1)) count++;
  return count;
}

/** When the signature is proved to have been there: by its own time stamp, or by one of the whole document after it. */
function provedTime({ time, end }: CheckedSignature, all: readonly CheckedSignature[]): number | null {
  const later = all.filter(other => other.end > end && other.check.stamp && isSigned(other.check));
  const times = [time, ...later.map(other => other.time)].flatMap(({ isProved, at }) => (isProved && at ? [at] : []));
  return times.length ? Math.min(...times) : null;
}

/** What the document holds counts first. Undefined when nobody was asked. */
async function revocationOf(
  { chain }: Judgement,
  provedAt: number | null,
  stored: StoredProof,
  mayAsk: boolean,
): Promise<Revocation | undefined> {
  const [certificate, issuer] = chain;
  if (!certificate || !issuer) return undefined;
  const answer = await revocationAt(certificate, issuer, stored, new Date(provedAt ?? Date.now()), mayAsk);
  if (!answer) return undefined;
  const isHarmless = provedAt !== null && !!answer.revokedAt && provedAt < Date.parse(answer.revokedAt);
  return { ...answer, isHarmless };
}

/** Without the whole answer, which nobody reads. */
const plainRevocation = ({ status, source, revokedAt, checkedAt, detail }: Revocation): RevocationReport => ({
  status,
  source,
  ...(revokedAt && { revokedAt }),
  ...(checkedAt && { checkedAt }),
  ...(detail && { detail }),
});
