import type { DocumentSecurity, Scope } from '../../protection/security';
import type { Permissions } from './permissions';

/** Someone for whom a document is encrypted, as his certificate names him. */
export interface CertificateRecipient {
  name: string;
  email: string;
  issuer: string;
  /** ISO 8601. */
  validTo: string;
  /** His certificate in base 64. Two files of the same one give the same text. */
  der: string;
  /** The certificate was made for signing only: many cards then refuse to open documents with it. */
  signsOnly?: boolean;
  /** In place of those of all. */
  permissions?: Permissions;
}

/** Only the holders of these certificates open the document. It holds no secret, but for `reopened`. */
export interface CertificateProtection {
  /** None only for a document that was opened with a certificate, and stays as it is encrypted. */
  recipients: readonly CertificateRecipient[];
  /** Of those who have none of their own. */
  permissions: Permissions;
  /** "AES-256" when absent. */
  algorithm?: 'AES-128';
  /** "all" when absent. */
  scope?: Exclude<Scope, 'all'>;
  /** The encryption with which the document came, for the people that it names. It is never stored. */
  reopened?: DocumentSecurity;
}
