// What the program says of a signature.
import type { CertificationLevel } from './request';

export type SignatureStatus =
  | 'valid'
  /** Good, but the document was completed afterwards. */
  | 'modified'
  /** Good for the version that was signed. Whoever sees the document now sees something else. */
  | 'altered'
  | 'invalid'
  | 'unknown';
export type CertificateTrust = 'trusted' | 'selfSigned' | 'unknown';

export interface CertificateReport {
  /** An identity that the user has approved made it trusted. */
  approved?: true;
  /** The authority of the European lists that vouches for it. */
  eutl?: { provider: string; service: string; country: string };
  name: string;
  organization: string;
  email: string;
  issuer: string;
  /** In upper-case hexadecimal, as are the fingerprints. */
  serialNumber: string;
  sha1: string;
  sha256: string;
  /** Dates in ISO 8601, universal time. */
  validFrom: string;
  validTo: string;
  selfSigned: boolean;
  /** Null without a signing time. */
  validAtSigning: boolean | null;
  expired: boolean;
  /** Names, from the signer up. */
  chain: string[];
  trust: CertificateTrust;
  /** It leads to an authority that is trusted, but not in a way that counts. */
  refused?: true;
}

/** Whether somebody vouches for the name of a signer. Without any date of signing, today counts. */
export const isConfirmed = ({ trust, validAtSigning, expired }: CertificateReport) =>
  trust === 'trusted' && (validAtSigning ?? !expired);

export interface RevocationReport {
  status: 'good' | 'revoked' | 'unknown' | 'error';
  source: 'OCSP' | 'CRL' | null;
  revokedAt?: string;
  checkedAt?: string;
  detail?: string;
}

export interface SignatureReport {
  /** The full name of its field. */
  field: string;
  /** From 1; null when it is not seen. */
  page: number | null;
  /** A time stamp of the whole document has no signer. */
  kind: 'signature' | 'timestamp';
  subFilter: string;
  signedAt: string | null;
  /** An authority vouches for the time. */
  timestamped: boolean;
  reason: string;
  location: string;
  contactInfo: string;
  digestAlgorithm: string;
  integrity: boolean;
  signatureValid: boolean;
  coversWholeFile: boolean;
  laterRevisions: number;
  certificate: CertificateReport | null;
  status: SignatureStatus;
  /** In the order in which they are read, translated. */
  messages: string[];
  certification?: CertificationLevel;
  timestampAuthority?: CertificateReport;
  /** Certificates as base64, the signer's own first. */
  timestampCertificates?: string[];
  certificates?: string[];
  /** The length of the signed revision. */
  signedLength?: number;
  /** The document itself proves this signature for years. */
  ltv?: true;
  revocation?: RevocationReport;
}

export interface VerifyOptions {
  /** The authorities are asked. */
  revocation: boolean;
  validityAt: 'signing' | 'now';
  /** The password of the file, when it needs one. */
  password?: string;
}

/** A certificate that this workstation trusts because its user says so. */
export interface ApprovedIdentity {
  /** SHA-256, in pairs of digits with colons. */
  fingerprint: string;
  name: string;
  organization: string;
  email: string;
  issuer: string;
  serialNumber: string;
  validFrom: string;
  validTo: string;
  /** The certificate vouches for what it has issued, too. */
  root: boolean;
  addedAt: string;
  /** As base64. */
  der: string;
}
