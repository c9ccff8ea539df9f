import type { Desktop } from '../../bridge/contract';
import type { ProfileSecurity } from '../../core/creationProfiles/profile';
import type { DocumentSecurity } from '../../core/protection/security';

/** The passwords of creation profiles, which only the core can read. A failure is a sentence for the user. */
export const profileSecurityServices = (desktop: Desktop) => ({
  /** What a profile keeps of a protection; null where the system protects no secrets. */
  async keep(security: DocumentSecurity): Promise<ProfileSecurity | null> {
    const form = await desktop.protectProfileSecurity(security);
    if (form === null) return null;
    const { userPassword, ownerPassword, permissions, algorithm = 'AES-256', scope = 'all' } = security;
    return {
      algorithm,
      permissions,
      ...(scope !== 'all' && { scope }),
      userPasswordEnc: userPassword && form,
      ownerPasswordEnc: ownerPassword && form,
    };
  },
  /** Fails where its passwords can't be read any more. */
  check: ({ userPasswordEnc, ownerPasswordEnc }: ProfileSecurity) =>
    desktop.checkProfileSecurity(userPasswordEnc || ownerPasswordEnc),
  /** Encrypts a PDF that anyone can open. */
  protect: (
    pdf: Uint8Array,
    { userPasswordEnc, ownerPasswordEnc }: ProfileSecurity,
    isForWeb: boolean,
    signal?: AbortSignal,
  ) => desktop.protectCreatedPdf(pdf, userPasswordEnc || ownerPasswordEnc, isForWeb, signal),
});
