import { type Permissions, permissionBits } from '../pdf/encryption/permissions';

const ALGORITHMS = ['AES-256', 'AES-128', 'RC4-128', 'RC4-40'] as const;
export type Algorithm = (typeof ALGORITHMS)[number];
export const isAlgorithm = (value: unknown): value is Algorithm => ALGORITHMS.includes(value as Algorithm);

/** What is encrypted. Less than all needs AES. */
export type Scope = 'all' | 'allButMetadata' | 'attachments';

/** The password protection of a document. It holds secrets: it is never stored or logged. */
export interface DocumentSecurity {
  /** Empty: the file opens without one. */
  userPassword: string;
  /** Empty: the open password also unlocks the permissions. */
  ownerPassword: string;
  permissions: Permissions;
  /** "AES-256" when absent. */
  algorithm?: Algorithm;
  /** "all" when absent. */
  scope?: Scope;
  kept?: KeptEncryption;
}

/** The protection that a file came with. Only one of its two passwords is known, so it can't be made anew. */
export interface KeptEncryption {
  /** The encryption dictionary, in PDF syntax. */
  dictionary: string;
  id: Uint8Array;
  /** Absent for a file that was opened without the password of its attachments. */
  key?: Uint8Array;
  /** A password of the file that nobody has typed here: it ends with this protection. */
  unknown?: 'open' | 'owner';
  /** The protection was just made for people, and is in no file yet. */
  isNew?: true;
  /** The `settingsOf` the security that it stands for: a change of any setting ends it. */
  settings: string;
}

export const settingsOf = ({ userPassword, ownerPassword, permissions, algorithm, scope }: DocumentSecurity) =>
  JSON.stringify([userPassword, ownerPassword, permissionBits(permissions), algorithm ?? 'AES-256', scope ?? 'all']);

/** The file's own protection, as long as the user has not changed it. */
export const keptInForce = (security: DocumentSecurity) =>
  security.kept?.settings === settingsOf(security) ? security.kept : undefined;

/** Whether the document will be encrypted. A permissions password alone asks for nothing. */
export function isProtected(security: DocumentSecurity | null | undefined): security is DocumentSecurity {
  if (!security) return false;
  return !!keptInForce(security) || !!security.userPassword || Object.values(security.permissions).includes(false);
}
