import { randomBytes } from 'node:crypto';
import type { PrintProfile } from '../../../core/printProfiles/printProfile';
import { isRecord, textOrNone } from '../../../shared/json';

/** The profile with each of its passwords changed. There is none where the text is empty. */
export async function mapPasswords(
  profile: PrintProfile,
  change: (password: string) => string | Promise<string>,
): Promise<PrintProfile> {
  const { security, signature } = profile;
  const changed = async (password: string) => (password ? change(password) : '');
  return {
    ...profile,
    security: security && {
      ...security,
      userPassword: await changed(security.userPassword),
      ownerPassword: await changed(security.ownerPassword),
    },
    signature:
      signature?.certificate.kind === 'file'
        ? {
            ...signature,
            certificate: { ...signature.certificate, password: await changed(signature.certificate.password) },
          }
        : signature,
  };
}

/** The profile as the file keeps it, from one with protected forms in place of its passwords. */
export function withFormsApart(profile: PrintProfile) {
  const { security, signature } = profile;
  return {
    ...profile,
    security: security && {
      permissions: security.permissions,
      algorithm: security.algorithm,
      userPassword: '',
      ownerPassword: '',
      userPasswordEnc: security.userPassword,
      ownerPasswordEnc: security.ownerPassword,
    },
    signature:
      signature?.certificate.kind === 'file'
        ? {
            ...signature,
            certificate: { ...signature.certificate, password: '', passwordEnc: signature.certificate.password },
          }
        : signature,
  };
}

/** Puts the protected forms back where the passwords stand, whatever the file holds. */
export function withFormsInPlace(stored: unknown): unknown {
  if (!isRecord(stored)) return stored;
  const { security, signature } = stored;
  return {
    ...stored,
    security: isRecord(security) && {
      ...security,
      // Without rights it would be none, and a PDF that must be protected would be open.
      permissions: isRecord(security.permissions) ? security.permissions : {},
      userPassword: formOf(security, 'userPassword'),
      ownerPassword: formOf(security, 'ownerPassword'),
    },
    signature: isRecord(signature) &&
      isRecord(signature.certificate) && {
        ...signature,
        certificate: { ...signature.certificate, password: formOf(signature.certificate, 'password') },
      },
  };
}

/** Stands for a password that can't be read: whoever tries to fails. */
const UNREADABLE = '?';

/** What somebody has typed into the file is never used, but tells that there must be a password. */
const formOf = (stored: Record<string, unknown>, field: string) =>
  textOrNone(stored[`${field}Enc`]) ?? (stored[`${field}Enc`] || stored[field] ? UNREADABLE : '');

/** Short texts that stand for stored passwords in pages, which show them as dots and give them back. */
export function createStandIns() {
  const forms = new Map<string, string>();
  const standIns = new Map<string, string>();
  return {
    standInFor(form: string): string {
      const standIn = standIns.get(form) ?? randomBytes(9).toString('base64');
      standIns.set(form, standIn);
      forms.set(standIn, form);
      return standIn;
    },
    /** Undefined for a password that the user has typed. */
    formBehind: (password: string) => forms.get(password),
  };
}
