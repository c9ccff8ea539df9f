import { compact } from '../../../shared/compact';
import { isRecord, lineOrNone, textOrNone } from '../../../shared/json';
import type { CertificateProtection, CertificateRecipient } from './certificateProtection';
import { readPermissions } from './permissions';

function readRecipient(stored: unknown): CertificateRecipient | undefined {
  if (!isRecord(stored)) return undefined;
  const [name, der] = [lineOrNone(stored.name), textOrNone(stored.der)];
  if (!name || !der) return undefined;
  return compact({
    name,
    der,
    email: textOrNone(stored.email) ?? '',
    issuer: textOrNone(stored.issuer) ?? '',
    validTo: textOrNone(stored.validTo) ?? '',
    signsOnly: stored.signsOnly === true || undefined,
    permissions: stored.permissions === undefined ? undefined : readPermissions(stored.permissions),
  });
}

/** From a stored plan. Undefined as soon as one recipient is damaged: he would be locked out without a word. */
export function readCertificateProtection(stored: unknown): CertificateProtection | undefined {
  if (!isRecord(stored) || !Array.isArray(stored.recipients)) return undefined;
  const permissions = readPermissions(stored.permissions);
  const recipients = stored.recipients.flatMap(recipient => readRecipient(recipient) ?? []);
  if (!permissions || recipients.length === 0 || recipients.length < stored.recipients.length) return undefined;
  const { algorithm, scope } = stored;
  return compact({
    recipients,
    permissions,
    algorithm: algorithm === 'AES-128' ? algorithm : undefined,
    scope: scope === 'allButMetadata' || scope === 'attachments' ? scope : undefined,
  });
}
