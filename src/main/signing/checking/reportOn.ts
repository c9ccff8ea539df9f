/*
 * Turns a signature whose content, time and certificate have been checked into the report that the
 * reader gets. It first settles when the signature is proved to have existed, because revocations
 * are weighed against that moment, then looks at what follows it in the file. These facts form a
 * verdict, from which the status is derived, and both together yield the messages. The document's
 * other signatures play a part: sound time stamps can prove the time, and forged ones are handed
 * on as unproved when later changes are examined.
 */
import { findWord } from '../../../core/pdf/strings';
import { laterChanges } from '../../../core/revisions/laterChanges';
import { type FoundSignature, isBlank } from '../../../core/signing/findSignatures';
import type { RevocationReport, SignatureReport, SignatureStatus, VerifyOptions } from '../../../core/signing/report';
import { isAltered } from '../../../core/signing/revisions/changesAfter';
import { type Certificate, isValidAt, nameShown } from '../certificates/certificate';
import { OID } from '../der/oids';
import { isProvedForYears, revocationAt, type StoredProof } from '../servers/revocation';
import type { SignatureCheck } from './checkSignature';
import type { Judgement } from './judgeCertificate';
import { messagesOf, nameWithDoubt, type Revocation, type Verdict } from './messages';
import type { SigningTime } from './signingTime';
import { unpackScan } from './unpackScan';

/**
 * What the earlier steps found out. The ends give the order: a signature with a greater end was
 * made later.
 */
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

/**
 * The list of all signatures may contain this one: comparisons by a strictly greater end leave it
 * out.
 */
export async function reportOn({ pdf, signature, index, all, stored, options }: Case): Promise<SignatureReport> {
  const { found, check, time, judged, end } = signature;
  const { cms, signer, integrity, signatureValid, digestAlgorithm } = check;
  // What the signature really contains decides. Only if it can't be read does the type declared in
  // the document count.
  const isStamp = cms ? cms.eContentType === OID.tstInfo : found.subFilter === 'ETSI.RFC3161';
  const isFollowed = !isBlank(pdf, end);
  // Later changes are examined only for a good signature: where it fails, there is no signed
  // version to compare with.
  const isGood = isSigned(check);
  const provedAt = provedTime(signature, all);
  // Anybody can write addresses into his own certificate: they could lead into the network of whoever reads it.
  const mayAsk = options.revocation && judged?.report.trust === 'trusted';
  // Without a judged certificate the path is empty, and so are the answers.
  const answers = await revocationsOf(judged?.path ?? [], provedAt, stored, mayAsk);
  // Whoever is revoked counts most, then the signer.
  const revocation = answers.find(isHarmful) ?? answers.find(({ isSigner }) => isSigner);
  // Still without its status, which statusOf works out from these very facts.
  const verdict: Omit<Verdict, 'status'> = {
    kind: isStamp ? 'timestamp' : 'signature',
    declaredName: found.name,
    certification: found.certification,
    check,
    time,
    judged,
    later:
      isFollowed && isGood
        ? await laterChanges(pdf, end, {
            certification: found.certification,
            password: options.password,
            unpack: unpackScan,
            unproved: all.filter(isForged).map(other => other.found.field),
          })
        : undefined,
    laterRevisions: countEnds(pdf, end),
    laterSigners: all.filter(other => other.end > end && !isForged(other)).map(nameOf),
    revocation,
    unsure: answers.filter(answer => answer !== revocation && !answer.isSigner && answer.status !== 'good'),
    isAsked: options.revocation,
    provedAt,
    isOutdated: options.validityAt === 'now' && !isStamp && isGood && !!judged && !isValidToday(judged),
  };
  const status = statusOf(verdict);
  // Without a proved time, nobody can say later that the certificates were still good.
  const isProved = isGood && judged && provedAt !== null && isProvedForYears(judged.path, stored, new Date(provedAt));
  // Optional entries are spread in, so that a missing one leaves no key at all. The signer's
  // certificate goes first, and is filtered from the others so as not to appear twice.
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

/**
 * Not the opposite of isSigned: a signature that is undecided is neither. It is still named among
 * the later signers, and not handed on as unproved.
 */
const isForged = ({ check }: CheckedSignature) => !check.undecided && !(check.integrity && check.signatureValid);

/**
 * Sound by itself, whoever made it: trust and revocation are judged elsewhere.
 */
const isSigned = ({ undecided, integrity, signatureValid, stamp }: SignatureCheck) =>
  !undecided && integrity && signatureValid && stamp !== 'noAuthority';

/**
 * The order decides. Undecided comes first, because isSigned is false for it too and would make it
 * 'invalid'. A harmful revocation outweighs an outdated certificate, and that in turn outweighs
 * later changes.
 */
function statusOf({ check, revocation, isOutdated, later }: Omit<Verdict, 'status'>): SignatureStatus {
  if (check.undecided) return 'unknown';
  if (!isSigned(check) || (revocation && isHarmful(revocation))) return 'invalid';
  if (isOutdated) return 'unknown';
  if (!later || later.harmless) return 'valid';
  return isAltered(later) ? 'altered' : 'modified';
}

/**
 * Told as in brackets, since headOf lists these names between them.
 */
const nameOf = ({ judged, found }: CheckedSignature) =>
  nameWithDoubt(judged?.report.name || found.name || found.field || '?', judged, true);
const asBase64 = ({ der }: Certificate) => Buffer.from(der).toString('base64');

/**
 * Looks at the signer's own dates only, not at those of the authorities above him.
 */
const isValidToday = ({ report }: Judgement) => isValidAt(report, Date.now());

/**
 * Counts the end marks from the given place on. Starting where the signature's revision ends
 * leaves its own mark out: signed in the first of three revisions, it gets 2.
 */
function countEnds(pdf: Uint8Array, from: number): number {
  let count = 0;
  for (let at = findWord(pdf, '%%EOF', from); at >= 0; at = findWord(pdf, '%%EOF', at + 1)) count++;
  return count;
}

/** When the signature is proved to have been there: by its own time stamp, or by one of the whole document after it. */
function provedTime({ time, end }: CheckedSignature, all: readonly CheckedSignature[]): number | null {
  // A later time stamp covers what was there before it, this signature included, but only if it is
  // sound itself.
  const later = all.filter(other => other.end > end && other.check.stamp && isSigned(other.check));
  // Times that nobody trusted vouches for drop out here, the signer's own word among them.
  const times = [time, ...later.map(other => other.time)].flatMap(({ isProved, at }) => (isProved && at ? [at] : []));
  // The earliest proof says the most: with stamps of 10 May and 3 June, the signature was there by
  // 10 May.
  return times.length ? Math.min(...times) : null;
}

/**
 * A revocation without a proved time of signing, or without a date of its own, is harmful.
 */
const isHarmful = ({ status, isHarmless }: Revocation) => status === 'revoked' && !isHarmless;

/**
 * What is known of the signer and of the authorities above him, all asked at the same time: a thief may have the key of any
 * of them. What the document holds counts first.
 */
async function revocationsOf(
  path: readonly Certificate[],
  provedAt: number | null,
  stored: StoredProof,
  mayAsk: boolean,
): Promise<Revocation[]> {
  // Without proof the signature may be as young as today, so the certificates are looked at as of
  // now.
  const at = new Date(provedAt ?? Date.now());
  // Pairs each certificate with the one above it. As the first is cut off, the same index points
  // one lower in the path: of signer, A and B, the signer is asked about with A, and A with B.
  // Nobody is asked about B.
  const answers = path.slice(1).map(async (issuer, index) => {
    const certificate = path[index] as Certificate;
    const answer = await revocationAt(certificate, issuer, stored, at, mayAsk);
    if (!answer) return [];
    // Needs both dates, and the proof strictly before the revocation: at the same moment it is
    // harmful.
    const isHarmless = provedAt !== null && !!answer.revokedAt && provedAt < Date.parse(answer.revokedAt);
    return { ...answer, isHarmless, name: nameShown(certificate.subjectName), isSigner: index === 0 };
  });
  // Keeps the order of the path though the answers arrive in any, so the first harmful one found
  // is the nearest to the signer. Missing answers vanish in flat.
  return (await Promise.all(answers)).flat();
}

/** Without the whole answer, which nobody reads. */
const plainRevocation = ({ status, source, revokedAt, checkedAt, detail }: Revocation): RevocationReport => ({
  status,
  source,
  ...(revokedAt && { revokedAt }),
  ...(checkedAt && { checkedAt }),
  ...(detail && { detail }),
});
