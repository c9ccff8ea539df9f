import { sameBytes } from '../../../core/pdf/strings';
import type { LtvSummary } from '../../../core/signing/request';
import { addToSecurityStore } from '../../../core/signing/securityStore';
import { t } from '../../i18n';
import { type Certificate, isSelfSigned, nameShown } from '../certificates/certificate';
import { parseCms } from '../cms/parseCms';
import { signerCertificate } from '../cms/signerCertificate';
import { findIssuer } from './findIssuer';
import { checkRevocation, type RevocationResult } from './revocation';

/** No honest chain is as long. */
const MOST_CERTIFICATES = 20;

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
  const stamp = token ? parseCms(token) : undefined;
  const authority = stamp && signerCertificate(stamp);
  // Whatever else a time stamp brings along proves nothing, and could send us anywhere.
  const { certificates, questions } = await askAll(
    [...signers, ...(authority ? [authority] : [])],
    stamp?.certificates,
  );
  const answers = await Promise.all(questions.map(async ({ name, answer }) => ({ name, answer: await answer })));
  const revoked = answers.find(({ answer }) => answer?.status === 'revoked');
  if (revoked)
    throw new Error(
      t('Le certificat « {nameOf} » a été révoqué par son autorité : la signature n’est pas valable.', {
        nameOf: revoked.name,
      }),
    );

  // An authority that doesn't know a certificate proves nothing.
  const proofs = answers.flatMap(({ answer }) => (answer?.status === 'good' ? answer : []));
  const from = (wanted: RevocationResult['source']) =>
    proofs.flatMap(({ source, raw }) => (source === wanted && raw ? raw : []));
  const store = { certificates: certificates.map(({ der }) => der), ocsps: from('OCSP'), crls: from('CRL') };
  const missing = answers.filter(({ answer }) => answer?.status !== 'good').map(({ name }) => name);
  return {
    bytes: await addToSecurityStore(pdf, store),
    summary: { certificates: certificates.length, responses: proofs.length, missing },
  };
}

/** Goes up to the roots, and asks about all below them at the same time. `known` may be needed on the way. */
async function askAll(start: readonly Certificate[], known: readonly Certificate[] = []) {
  const certificates: Certificate[] = [];
  const questions: { name: string; answer: Promise<RevocationResult> | undefined }[] = [];
  function add(certificate: Certificate) {
    if (!certificates.some(({ der }) => sameBytes(der, certificate.der))) certificates.push(certificate);
  }
  start.forEach(add);
  // The list grows meanwhile.
  for (const certificate of certificates) {
    if (isSelfSigned(certificate)) continue;
    const issuer = await findIssuer(certificate, [...certificates, ...known]);
    if (issuer && certificates.length < MOST_CERTIFICATES) add(issuer);
    const name = nameShown(certificate.subjectName);
    questions.push({ name, answer: issuer && checkRevocation(certificate, issuer) });
  }
  return { certificates, questions };
}
