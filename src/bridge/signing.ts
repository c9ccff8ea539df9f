import { flag, given, request, text } from './member';

export const signingMembers = {
  /** certificate file bytes, password → certificate facts */
  readCertificate: request(given(), given()).answers<unknown>(),
  /** signature request → signed PDF bytes */
  signPdf: request(given()).answers<unknown>(),
  /** → signing certificates of the Windows store */
  windowsCertificates: request().answers<unknown>(),
  /** PDF bytes → signature fields and places */
  signatureTargets: request(given()).answers<unknown>(),
  /** request → the new certificate */
  createSelfSignedCertificate: request(given()).answers<unknown>(),
  /** certificate file bytes, password → thumbprint */
  importPfxToWindows: request(given(), given()).answers<unknown>(),
  /** location, old password, new password → nothing */
  changePfxPassword: request(given(), given(), given()).answers<void>(),
  /** text → its protected form, which only the core can read again; null where the system has no protected storage */
  protectSecret: request(text()).answers<string | null>(),
  /** PDF bytes, options → one report per signature */
  verifySignatures: request(given(), given()).answers<unknown>(),
  /** → approved identities */
  trustList: request().answers<unknown>(),
  /** certificate file bytes, root → number added */
  trustAdd: request(given(), given()).answers<unknown>(),
  /** fingerprint → nothing */
  trustRemove: request(given()).answers<void>(),
  /** fingerprint, root → nothing */
  trustSetRoot: request(given(), given()).answers<void>(),
  /** server, base, query → people with certificates */
  ldapSearch: request(given(), given(), given()).answers<unknown>(),
  /** → state of the EU trusted list */
  eutlStatus: request().answers<unknown>(),
  /** → counts of the update */
  eutlUpdate: request().answers<unknown>(),
  /** automatic → nothing */
  eutlSetAuto: request(given()).answers<void>(),
  /** signing source → public certificate */
  publicCertificate: request(given()).answers<unknown>(),
  /** settings text, signing source → signed settings file */
  signSettings: request(given(), given()).answers<unknown>(),
  /** bytes → settings read and verified */
  readSettings: request(given()).answers<unknown>(),
  /** address → bytes of a settings file */
  fetchSettings: request(given()).answers<unknown>(),
  /** name, certificate bytes, of a contact → mail result */
  mailCertificate: request(given(), given(), flag).answers<unknown>(),
};
