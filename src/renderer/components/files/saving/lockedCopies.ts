// Who locks a document for others can't open it himself: its recovery copy, which is locked for them too, would be lost.
import type { RecoveryRecord } from '../../../../bridge/recovery';
import type { DocumentExtras } from '../../../../core/document/extras';
import type { CertificateProtection } from '../../../../core/pdf/encryption/certificateProtection';
import { parseJson } from '../../../../shared/json';
import { openedBy } from '../../../state/document/encryption';
import type { AppWindow } from '../../../window/appWindow';

interface CopySecret {
  /** What opens the copy. */
  password: string;
  /** With whom the document was locked, had it not come so. */
  certificates?: CertificateProtection | undefined;
}

/** The secret for a recovery copy; nothing for one that anybody opens, or with a password that the user knows. */
export async function copySecret(app: AppWindow, extras: DocumentExtras) {
  const { certificates } = extras;
  const password = certificates && (await openedBy(app, extras));
  if (!password) return undefined;
  const chosen = certificates.reopened ? undefined : certificates;
  return JSON.stringify({ password, certificates: chosen } satisfies CopySecret);
}

/** The secret of a copy. Nothing either when the system no longer gives it: then the copy asks for a certificate. */
export async function lockedCopy({ platform }: AppWindow, { locked }: RecoveryRecord) {
  const secret = locked && (await platform.recovery?.unlock(locked).catch(() => undefined));
  return secret ? (parseJson(secret) as CopySecret) : undefined;
}
