import type { DocumentExtras } from '../../../core/document/extras';
import type { CertificateProtection } from '../../../core/pdf/encryption/certificateProtection';
import type { DocumentSecurity } from '../../../core/protection/security';
import type { AppWindow } from '../../window/appWindow';

type Needs = Pick<AppWindow, 'platform'>;
type Extras = Pick<DocumentExtras, 'security' | 'certificates'>;

/** A document keeps its key for as long as it is locked for the same people. */
const locks = new WeakMap<CertificateProtection, Promise<DocumentSecurity>>();

/** With what a document is encrypted, by password or for people. Never null for one that not everybody may open. */
export async function encryptionOfDocument(
  { platform }: Needs,
  { security, certificates }: Extras,
): Promise<DocumentSecurity | null> {
  if (!certificates) return security;
  if (certificates.reopened) return certificates.reopened;
  const known = locks.get(certificates);
  if (known) return known;
  const { lockForPeople } = await import('../../../core/protection/people/lockForPeople');
  const lock = lockForPeople(certificates, envelopes => platform.certificates.encrypt(envelopes));
  locks.set(certificates, lock);
  // The next save tries again.
  lock.catch(() => locks.delete(certificates));
  return lock;
}

/** What opens a file that was written with these settings. */
export const openedBy = async (app: Needs, extras: Extras) =>
  (await encryptionOfDocument(app, extras))?.userPassword || undefined;

/**
 * Goes with a file that another tab is to open: who locks a document for others can't open it with a certificate of his
 * own. A password he knows, and is asked for.
 */
export const passwordForTabs = async (app: Needs, extras: Extras) =>
  extras.certificates ? openedBy(app, extras) : undefined;
