import { findSignatures, type SignaturesFound, signedEnd } from '../../../core/signing/findSignatures';
import type { SignatureReport, VerifyOptions } from '../../../core/signing/report';
import { readSecurityStore } from '../../../core/signing/securityStore';
import { tryCertificate } from '../certificates/certificate';
import type { StoredProof } from '../servers/revocation';
import type { QualifiedSource } from '../trustedLists/qualifiedAuthorities';
import { checkSignature } from './checkSignature';
import { judgeCertificate, type TrustSources } from './judgeCertificate';
import { type CheckedSignature, reportOn } from './reportOn';
import { signingTime } from './signingTime';
import { trustAnchors } from './trustAnchors';

/** Certificates that the user of this workstation trusts himself. */
export interface ApprovedCertificate {
  der: Uint8Array;
  /** The certificate vouches for what it has issued, too. */
  root: boolean;
}

/**
 * Checks every signature of a file as it is stored. What is wrong with one stands in its report. `qualified` gives
 * the authorities of the European lists.
 */
export async function verifySignatures(
  pdf: Uint8Array,
  options: VerifyOptions,
  approved: readonly ApprovedCertificate[],
  qualified: QualifiedSource = () => [],
): Promise<SignatureReport[]> {
  const found = await findSignatures(pdf, options.password);
  const stored = storedProof(found);
  const sources = {
    known: stored.certificates,
    anchors: await trustAnchors(),
    approved: approved.flatMap(readApproved),
    qualified,
  };
  const all = found.signatures.map((signature): CheckedSignature => {
    const check = checkSignature(pdf, signature, stored.certificates);
    const time = signingTime(check, signature, sources);
    const { signer, cms } = check;
    const judged = signer && judgeCertificate(signer, cms?.certificates ?? [], time.at, sources);
    return { found: signature, check, time, judged, end: signedEnd(signature.byteRange) };
  });
  return Promise.all(all.map((signature, index) => reportOn({ pdf, signature, index, all, stored, options })));
}

function readApproved({ der, root }: ApprovedCertificate): TrustSources['approved'] {
  const certificate = tryCertificate(der);
  return certificate ? [{ certificate, root }] : [];
}

function storedProof({ doc }: SignaturesFound): StoredProof {
  const { certificates, ocsps, crls } = doc ? readSecurityStore(doc) : { certificates: [], ocsps: [], crls: [] };
  return { certificates: certificates.flatMap(der => tryCertificate(der) ?? []), ocsps, crls };
}
