import type { CertificateProtection } from '../people/certificateProtection';
import type { Permissions } from '../permissions';
import type { Algorithm } from '../security';

/** Settings of a protection under a name. It holds no password. */
export interface ProtectionPlan {
  id: string;
  name: string;
  description: string;
  /** The document is to open with a password. */
  openPassword: boolean;
  /** Only `permissions` remain, unless someone knows a second password. */
  restrict: boolean;
  permissions: Permissions;
  algorithm: Algorithm;
  /** It came with the program, and is never stored. */
  builtin?: boolean;
  /** It encrypts for these people, without a password. */
  certificates?: CertificateProtection;
}

export const BUILTIN_PROTECTION_PLANS: readonly ProtectionPlan[] = [];

/** From the storage or a settings file, which come from anywhere. Undefined for what is no plan. */
export function readProtectionPlan(_stored: unknown): ProtectionPlan | undefined {
  throw new Error('not there yet');
}
