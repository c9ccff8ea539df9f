import { sameBytes } from '../../../core/pdf/strings';
import type { LtvSummary } from '../../../core/signing/request';
import { addToSecurityStore } from '../../../core/signing/securityStore';
import { t } from '../../i18n';
import { type Certificate, issuedBy, nameShown } from '../certificates/certificate';
import { parseCms } from '../cms/parseCms';
import { checkRevocation, type RevocationResult } from './revocation';

/**
 * Adds to a signed file what proves its last signature for years: the certificates, those of its time stamp among them,
 * and what their authorities say of them. Fails when one was revoked.
 */
export async function addLtv(
  pdf: Uint8Array,
  signers: readonly Certificate[],
  signature: Uint8Array,
): Promise<{ bytes: Uint8Array; summary: LtvSummary }> {
  const token = parseCms(signature).signer.timeStampToken;
  const chain = unique([...signers, ...(token ? parseCms(token).certificates : [])]);
  const asked = chain.filter(certificate => !issuedBy(certificate, certificate));
  const answers = await Promise.all(asked.map(certificate => askIssuer(certificate, chain)));
  const revoked = asked.find((_, index) => answers[index]?.status === 'revoked');
  if (revoked)
    throw new Error(
      t('Le certificat « {nameOf} » a été révoqué par son autorité : la signature n’est pas valable.', {
        nameOf: nameShown(revoked.subjectName),
      }),
    );

  const proofs = answers.filter(isProof);
  const from = (source: RevocationResult['source']) =>
    proofs.filter(proof => proof.source === source).map(({ raw }) => raw);
  const bytes = await addToSecurityStore(pdf, {
    certificates: chain.map(({ der }) => der),
    ocsps: from('OCSP'),
    crls: from('CRL'),
  });
  const missing = asked.filter((_, index) => !isProof(answers[index]));
  return {
    bytes,
    summary: {
      certificates: chain.length,
      responses: proofs.length,
      missing: missing.map(({ subjectName }) => nameShown(subjectName)),
    },
  };
}

const unique = (certificates: readonly Certificate[]) =>
  certificates.filter(({ der }, index) => certificates.findIndex(other => sameBytes(other.der, der)) === index);

async function askIssuer(certificate: Certificate, chain: readonly Certificate[]) {
  const issuer = chain.find(other => other !== certificate && issuedBy(certificate, other));
  return issuer && checkRevocation(certificate, issuer);
}

/** An authority that doesn't know a certificate proves nothing. */
const isProof = (answer: RevocationResult | undefined): answer is RevocationResult & { raw: Uint8Array } =>
  answer?.status === 'good' && !!answer.raw;
