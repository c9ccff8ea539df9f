import { createHash } from 'node:crypto';
import { sameBytes } from '../../../core/pdf/strings';
import type { SettingsCheck } from '../../../core/protectionSettings/format';
import { isRecord, lineOrNone, parseJson } from '../../../shared/json';
import { t } from '../../i18n';
import { certificateInfo } from '../certificates/certificateInfo';
import type { ApprovedCertificate } from '../checking/verifySignatures';
import { cmsSignature } from '../cms/cmsSignature';
import { isSignedBy } from '../cms/isSignedBy';
import { parseCms } from '../cms/parseCms';
import { signerCertificate } from '../cms/signerCertificate';
import type { SigningIdentity } from '../keys/signingIdentity';

const SIGNED_SETTINGS_FORMAT = 'ostrel-parametres-signes';

/** The settings in an envelope that says who vouches for them. */
export async function signSettings(json: Uint8Array, identity: SigningIdentity) {
  const digest = createHash('sha256').update(json).digest();
  const date = new Date();
  const { der } = await cmsSignature({ digest, identity, date, format: 'pkcs7', room: Number.POSITIVE_INFINITY });
  const [payload, signature] = [json, der].map(bytes => Buffer.from(bytes).toString('base64'));
  const file = { format: SIGNED_SETTINGS_FORMAT, version: 1, payload, signature };
  return new TextEncoder().encode(JSON.stringify(file, null, 1));
}

/**
 * Whether an authority stands behind the signer doesn't matter: only those who are approved themselves speak for this
 * workstation. Fails with the end of a sentence for what can't be read.
 */
export function readSettingsFile(file: Uint8Array, approved: readonly ApprovedCertificate[]): SettingsCheck {
  const json = new TextDecoder().decode(file);
  const content = parseJson(json);
  if (content === undefined) throw new Error(t('ce fichier n’est pas un fichier de paramètres (JSON illisible)'));
  if (!isRecord(content) || content.format !== SIGNED_SETTINGS_FORMAT) return { json, signature: null };
  const { payload, signature } = content;
  if (typeof payload !== 'string' || typeof signature !== 'string')
    throw new Error(t('fichier de paramètres signé incomplet'));

  const settings = Buffer.from(payload, 'base64');
  const cms = parseCms(Buffer.from(signature, 'base64'));
  const certificate = signerCertificate(cms);
  if (!certificate) throw new Error(t('le certificat du signataire manque dans le fichier'));
  const { hash, digestOid, signedAttrs, signingTime } = cms.signer;
  if (!hash) throw new Error(t('algorithme d’empreinte inconnu ({oid})', { oid: digestOid }));
  const { name, email } = certificateInfo(certificate);
  return {
    json: new TextDecoder().decode(settings),
    signature: {
      name: lineOrNone(name || certificate.x509.subject) ?? '?',
      email,
      valid: signedAttrs !== null && isSignedBy(certificate, cms.signer, [settings]),
      approved: approved.some(({ der }) => sameBytes(der, certificate.der)),
      fingerprint: certificate.x509.fingerprint256,
      signedAt: signingTime === null ? null : new Date(signingTime).toISOString(),
    },
  };
}
