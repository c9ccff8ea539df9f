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

  /** Those of the system, on cards too, by name; null where nothing reaches them. */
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
  /** The European lists of authorities. */
  eutl: {
    status: desktop.eutlStatus,
    update: desktop.eutlUpdate,
    setAuto: (auto: boolean) => desktop.eutlSetAuto(auto),
  },
});
