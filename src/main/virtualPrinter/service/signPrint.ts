import { willEncrypt } from '../../../core/printProfiles/applying/willEncrypt';
import type { PrintProfile, PrintSignature } from '../../../core/printProfiles/printProfile';
import type { SignatureRequest, SignatureResult, SigningSource } from '../../../core/signing/request';
import { t } from '../../i18n';
import { readNamedFile } from './readNamedFile';

/** `parentWindow` owns what asks for a code. */
export type Sign = (request: SignatureRequest, parentWindow?: string) => Promise<SignatureResult>;

const PUBLIC_SERVER = 'http://timestamp.digicert.com';

/** The finished PDF, in pieces that follow each other, with the invisible signature that its profile asks for. */
export async function signPrint(
  pdf: Uint8Array,
  profile: PrintProfile,
  { sign, parentWindow, notes }: { sign: Sign; parentWindow: string | null; notes: string[] },
): Promise<Uint8Array[]> {
  const { signature } = profile;
  if (!signature) return [pdf];
  if (willEncrypt(profile)) {
    notes.push(t('Signature impossible sur un PDF protégé par mot de passe : non apposée.'));
    return [pdf];
  }
  const { reason, location, timestamp } = signature;
  const source = await signerOf(signature);
  // Signing takes the memory of what it is given, and answers only with what follows.
  const request = { ...source, reason, location, pdf: pdf.slice() };
  const server = process.env.OSTREL_TIMESTAMP_SERVER || PUBLIC_SERVER;
  const signed = await sign({ ...request, ...(timestamp && { tsaUrl: server }) }, parentWindow ?? undefined);
  if (timestamp && !signed.timestamp) notes.push(t('Horodatage non obtenu : signature sans horodatage.'));
  return signed.kept ? [pdf.subarray(0, signed.kept), signed.bytes] : [signed.bytes];
}

async function signerOf({ certificate }: PrintSignature): Promise<SigningSource> {
  if (certificate.kind === 'windows') return { windowsCertificate: certificate.thumbprint };
  return { p12: await readNamedFile(certificate.path), password: certificate.password };
}
