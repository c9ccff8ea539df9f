import type { SettingsCheck } from '../core/protectionSettings/format';
import type { DirectoryPerson } from '../core/signing/directory';
import type { ApprovedIdentity, SignatureReport, VerifyOptions } from '../core/signing/report';
import type {
  CertificateInfo,
  SelfSignedRequest,
  SignatureRequest,
  SignatureResult,
  SignatureTargets,
  SigningSource,
} from '../core/signing/request';
import type { EutlStatus, EutlUpdateResult } from '../core/signing/trustedLists';
import { isRecord } from '../shared/json';
import type { MailResult } from './mail';
import { type Argument, bytes, flag, listOf, optional, path, request, text } from './member';
import { storedBytes } from './saving';
import { readSignatureRequest } from './signatureRequest';

const source: Argument<SigningSource> = value => {
  const { windowsCertificate, p12, password } = isRecord(value) ? value : {};
  if (windowsCertificate !== undefined) return { windowsCertificate: text()(windowsCertificate) };
  return p12 instanceof Uint8Array ? { p12, password: text()(password) } : {};
};

const selfSigned: Argument<SelfSignedRequest> = value => {
  const { name, organization, email, country, years, password } = isRecord(value) ? value : {};
  return {
    name: text()(name),
    organization: text()(organization),
    email: text()(email),
    country: optional(text())(country),
    years: Number(years),
    password: text()(password),
  };
};

const verifyOptions: Argument<VerifyOptions> = value => {
  const { revocation, validityAt, password } = isRecord(value) ? value : {};
  return {
    revocation: flag(revocation),
    validityAt: validityAt === 'now' ? 'now' : 'signing',
    ...(password !== undefined && { password: text()(password) }),
  };
};

const signatureRequest: Argument<SignatureRequest> = readSignatureRequest;

export const signingMembers = {
  /** The bytes of a certificate file and its password. */
  readCertificate: request(bytes, text()).answers<CertificateInfo>(),
  /** With `storedBytes` the core reads the document itself; null when it can't, and the request must have it. */
  signPdf: request(signatureRequest, optional(storedBytes)).answers<SignatureResult | null>(),
  /** The certificates of the system that can sign, on cards too; null where nothing reaches them. */
  windowsCertificates: request().answers<CertificateInfo[] | null>(),
  /** What a document allows the next one who signs. */
  signatureTargets: request(bytes).answers<SignatureTargets>(),
  /** Gives a certificate file. */
  createSelfSignedCertificate: request(selfSigned).answers<Uint8Array>(),
  /** Certificate file bytes and password. Gives the thumbprint under which the system knows it now. */
  importPfxToWindows: request(bytes, text()).answers<string>(),
  /** Location, old password, new password. */
  changePfxPassword: request(path, text(), text()).answers<void>(),
  /** password, address of its server → its protected form, which only the core can read again, and sends to that server
   * alone; null where the system has no protected storage */
  protectSecret: request(text(), text()).answers<string | null>(),
  /** PDF bytes, options → one report per signature. The document may be read as for `signPdf`. */
  verifySignatures: request(bytes, verifyOptions, optional(storedBytes)).answers<SignatureReport[] | null>(),
  trustList: request().answers<ApprovedIdentity[]>(),
  /** Certificate files, and whether each vouches for what it has issued. Gives the number added; null when the user does
   * not agree. */
  trustAdd: request(listOf(bytes), flag).answers<number | null>(),
  /** By fingerprint. */
  trustRemove: request(text()).answers<void>(),
  trustSetRoot: request(text(), flag).answers<void>(),
  /** The directory's address, where to begin in it, and a name or an address → people with certificates. */
  ldapSearch: request(text(), text(), text()).answers<DirectoryPerson[]>(),
  /** What is known of the European lists of authorities. */
  eutlStatus: request().answers<EutlStatus>(),
  /** Reads them again. */
  eutlUpdate: request().answers<EutlUpdateResult>(),
  /** Whether that happens every week by itself. */
  eutlSetAuto: request(flag).answers<void>(),
  /** Gives the certificate without its key. */
  publicCertificate: request(source).answers<{ der: Uint8Array; name: string }>(),
  /** Gives the settings as a signed file. */
  signSettings: request(bytes, source).answers<Uint8Array>(),
  /** A file, signed or not. */
  readSettings: request(bytes).answers<SettingsCheck>(),
  /** Approves the identities that a settings file brings. Gives the number of the new ones. */
  trustSettings: request(bytes).answers<number>(),
  /** Whether the user lets settings come from this address: he is asked once. */
  allowSettingsFrom: request(text()).answers<boolean>(),
  /** The file at an address that he has allowed. */
  fetchSettings: request(text()).answers<Uint8Array>(),
  /** Opens a message with a certificate: its name, its bytes, and whether it is that of someone else. */
  mailCertificate: request(text(), bytes, flag).answers<MailResult>(),
};
