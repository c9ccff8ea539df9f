import type { Desktop } from '../../bridge/contract';
import type { VerifyOptions } from '../../core/signing/report';
import type { SelfSignedRequest, SignatureRequest, SigningSource } from '../../core/signing/request';
import { copyOf } from '../pdf/opening/engine';
import { asOneFile } from '../pdf/workers/filePieces';
import { askAbout, noteSameStart } from './storedBytes';

/** A failure is a sentence for the user. */
export const signingServices = (desktop: Desktop) => ({
  /** The form in which a page may store the password of a time-stamp server; null where the system protects none. */
  protectSecret: (password: string, server: string) => desktop.protectSecret(password, server),
  async signPdf(request: SignatureRequest) {
    const { pdf } = request;
    const { kept, ...result } = await askAbout(pdf, (pdf, stored) => desktop.signPdf({ ...request, pdf }, stored));
    if (!kept) return result;
    const bytes = await copyOf(asOneFile([pdf.subarray(0, kept), result.bytes]));
    noteSameStart(pdf, bytes);
    return { ...result, bytes };
  },
  /** What a document allows the next one who signs. */
  signatureTargets: (pdf: Uint8Array) => desktop.signatureTargets(pdf),
  verifySignatures: (pdf: Uint8Array, options: VerifyOptions) =>
    askAbout(pdf, (pdf, stored) => desktop.verifySignatures(pdf, options, stored)),

  /** The certificates of the system, on cards too, by name; null where nothing reaches them. */
  windowsCertificates: () => desktop.windowsCertificates(),
  /** Gives the thumbprint. */
  importPfxToWindows: (p12: Uint8Array, password: string) => desktop.importPfxToWindows(p12, password),
  readCertificate: (p12: Uint8Array, password: string) => desktop.readCertificate(p12, password),
  /** Gives a certificate file. */
  createSelfSigned: (request: SelfSignedRequest) => desktop.createSelfSignedCertificate(request),
  changePfxPassword: (location: string, password: string, newPassword: string) =>
    desktop.changePfxPassword(location, password, newPassword),
  /** Without its key. */
  publicCertificate: (source: SigningSource) => desktop.publicCertificate(source),
  /** `ofContact` says that it is someone else's. */
  mailCertificate: (name: string, der: Uint8Array, ofContact: boolean) => desktop.mailCertificate(name, der, ofContact),

  /** Whom this workstation trusts because its user says so. */
  trust: {
    list: desktop.trustList,
    /** Gives the number of the new ones; null when the user does not agree. */
    add: (files: Uint8Array[], root: boolean) => desktop.trustAdd(files, root),
    remove: (fingerprint: string) => desktop.trustRemove(fingerprint),
    setRoot: (fingerprint: string, root: boolean) => desktop.trustSetRoot(fingerprint, root),
  },
  /** Finds people with certificates, by name or e-mail address. */
  ldapSearch: (server: string, base: string, query: string) => desktop.ldapSearch(server, base, query),

  /** The file that carries the settings of the protection to other workstations. */
  settings: {
    /** Gives the signed form. */
    sign: (json: Uint8Array, source: SigningSource) => desktop.signSettings(json, source),
    read: (file: Uint8Array) => desktop.readSettings(file),
    /**
     * Approves the identities in it, and gives the number of the new ones. The user is asked, unless the file has just
     * been fetched and an approved identity has signed it.
     */
    trust: (file: Uint8Array) => desktop.trustSettings(file),
    /** Whether the user lets settings come from this address: he is asked once. */
    allow: (address: string) => desktop.allowSettingsFrom(address),
    fetch: (address: string) => desktop.fetchSettings(address),
  },

  /** The European lists of authorities. */
  eutl: {
    status: desktop.eutlStatus,
    update: desktop.eutlUpdate,
    setAuto: (auto: boolean) => desktop.eutlSetAuto(auto),
  },
});
