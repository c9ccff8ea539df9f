// What it takes to sign a document, as the window asks for it.
import type { Rect } from '../geometry/geometry';

/** What may still be done to a certified document: nothing; fill in and sign; comment too. */
export type CertificationLevel = 1 | 2 | 3;
export type SignatureFormat = 'pkcs7' | 'cades';

/** Whose signature: a certificate of the system, on a card perhaps, by its thumbprint; or a file with its password. */
export interface SigningSource {
  windowsCertificate?: string;
  /** PKCS#12: a .pfx or .p12 file. */
  p12?: Uint8Array;
  password?: string;
}

/** An empty field by its full name, or a place on a page, from 0 and in page space. */
export type SignaturePlace = { field: string } | { page: number; rect: Rect };

/** What a visible signature shows. */
export interface SignatureLookOptions {
  /** "Signé numériquement par". */
  label: boolean;
  name: boolean;
  /** The name in large letters at the side, where there is no picture. */
  nameGraphic: boolean;
  distinguishedName: boolean;
  date: boolean;
  reason: boolean;
  location: boolean;
  /** "Date : ", "Motif : ", "Lieu : ". */
  captions: boolean;
  rtl?: boolean;
}

export const DEFAULT_SIGNATURE_LOOK: SignatureLookOptions = {
  label: true,
  name: true,
  nameGraphic: false,
  distinguishedName: false,
  date: true,
  reason: true,
  location: true,
  captions: true,
};

/** With its faint logo, as PNG. */
export interface SignatureLookRequest extends Partial<SignatureLookOptions> {
  logo?: Uint8Array;
}

/** How the window asks a server for the time. `tsaSecret` is the protected form of the password. */
export interface TimestampFields {
  tsaUrl?: string;
  tsaUser?: string;
  tsaSecret?: string;
}

export interface SignatureRequest extends SigningSource, TimestampFields {
  pdf: Uint8Array;
  reason?: string;
  location?: string;
  contact?: string;
  /** Invisible without it. */
  visible?: SignaturePlace;
  /** A handwritten signature, as PNG. */
  image?: Uint8Array;
  look?: SignatureLookRequest;
  certify?: CertificationLevel;
  format?: SignatureFormat;
  /** Adds what proves the signature for years. */
  ltv?: boolean;
}

/** A certificate as its owner knows it. */
export interface CertificateInfo {
  name: string;
  email: string;
  issuer: string;
  /** Dates in ISO 8601, universal time. */
  validFrom: string;
  validTo: string;
  selfSigned: boolean;
  /** In upper-case hexadecimal, as are the fingerprints. */
  serialNumber: string;
  sha1: string;
  sha256: string;
  /** Only of a certificate of the system. */
  thumbprint?: string;
}

export interface LtvSummary {
  certificates: number;
  responses: number;
  /** Whose certificates nobody could vouch for. */
  missing: string[];
}

export interface SignatureResult {
  bytes: Uint8Array;
  /** On their way to the window, the bytes are only what follows so many of the document, which it has. */
  kept?: number;
  certificate: CertificateInfo;
  /** What the server has certified, in ISO 8601; null without it. */
  timestamp: string | null;
  /** Why there is none though it was asked for. The signature is good all the same. */
  timestampError?: string;
  ltv?: LtvSummary;
}

export interface SignatureTargetField {
  name: string;
  /** From 0. */
  page: number;
  rect: Rect;
}

/** What a document allows the next one who signs. */
export interface SignatureTargets {
  /** The empty ones that can be seen. */
  fields: SignatureTargetField[];
  certification: CertificationLevel | null;
  signatures: number;
  encrypted: boolean;
}

export interface SelfSignedRequest {
  name: string;
  organization: string;
  email: string;
  /** Two letters. */
  country?: string;
  years: number;
  password: string;
}
