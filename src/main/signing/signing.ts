import { join } from 'node:path';
import type { protectionMembers } from '../../bridge/protection';
import type { signingMembers } from '../../bridge/signing';
import type { SignatureRequest } from '../../core/signing/request';
import { checkPageWrite } from '../files/pageAccess';
import { readStored } from '../saving/readStored';
import type { PageHandlers } from '../shell/serve';
import type { Dialogs, ShellWindow } from '../shell/shell';
import type { ProtectedStorage } from '../system/protectedStorage';
import type { FontInventory } from '../systemFonts/inventory';
import { threadFonts } from '../systemFonts/threadFonts';
import { ldapSearch } from './directory/ldapSearch';
import { changePfxPassword } from './keys/changePfxPassword';
import { mailCertificate } from './mailCertificate';
import { mayTrust } from './mayTrust';
import { profileSecurity } from './profileSecurity';
import { settingsHandlers } from './settings/settingsHandlers';
import type { UnlockedRequest } from './signPdf';
import { createSystemCertificates } from './systemCertificates';
import type { CoreServices } from './thread/coreServices';
import { createSigningThread } from './thread/startSigningThread';
import { timestampPasswords } from './timestampPasswords';
import { createTrustedLists } from './trustedLists/trustedLists';
import { trustStore } from './trustStore';

interface Needs {
  profile: string;
  secrets: ProtectedStorage;
  fonts: FontInventory;
  dialogs: Pick<Dialogs, 'message'>;
}

/** Signs documents and checks their signatures, for all pages. */
export function createSigning({ profile, secrets, fonts, dialogs }: Needs) {
  const certificates = createSystemCertificates();
  const passwords = timestampPasswords(secrets, dialogs);
  const trust = trustStore(join(profile, 'identites-approuvees.json'));
  const services: CoreServices = {
    certificateChain: certificates.certificateChain,
    signDigest: certificates.signDigest,
    ...threadFonts(fonts),
  };
  const call = createSigningThread(services);
  const listsFile = join(profile, 'liste-confiance-ue.json');
  // Large lists take seconds: another thread of the kind reads them.
  const lists = createTrustedLists(listsFile, createSigningThread(services));

  async function unlocked(
    { tsaSecret, ...request }: SignatureRequest,
    window: ShellWindow | null,
  ): Promise<UnlockedRequest> {
    if (!request.tsaUser || !request.tsaUrl || !tsaSecret) return request;
    // Without its password the server says what it wants.
    const tsaPassword = await passwords.read(tsaSecret, request.tsaUrl, window);
    return { ...request, ...(tsaPassword !== undefined && { tsaPassword }) };
  }

  const handlers: PageHandlers<typeof signingMembers> = {
    ...passwords.handlers,
    ...settingsHandlers({ profile, dialogs, trust, call }),
    ...lists.handlers,
    readCertificate: (_caller, p12, password) => call('readCertificate', p12, password),
    async signPdf({ view }, request, stored) {
      const pdf = stored ? await readStored(stored) : request.pdf;
      return pdf
        ? call('signPdf', { ...(await unlocked(request, view.window)), pdf }, view.window?.handle() ?? undefined)
        : null;
    },
    windowsCertificates: () => certificates.list(),
    signatureTargets: (_caller, pdf) => call('signatureTargets', pdf),
    createSelfSignedCertificate: (_caller, request) => call('createSelfSignedCertificate', request),
    importPfxToWindows: (_caller, p12, password) => certificates.add(p12, password),
    async changePfxPassword(_caller, location, password, newPassword) {
      await checkPageWrite(location);
      await changePfxPassword(location, file => call('repasswordPfx', file, password, newPassword));
    },
    async verifySignatures(_caller, sent, options, stored) {
      const pdf = stored ? await readStored(stored) : sent;
      return pdf ? call('verifySignatures', pdf, options, trust.certificates(), listsFile) : null;
    },
    trustList: () => trust.list(),
    async trustAdd({ view }, files, root) {
      const found = trust.newIn(files, root);
      return !found.length || (await mayTrust(dialogs, view.window, found, root)) ? trust.add(files, root) : null;
    },
    trustRemove: (_caller, fingerprint) => trust.remove(fingerprint),
    async trustSetRoot({ view }, fingerprint, root) {
      const found = trust.list().filter(identity => identity.fingerprint === fingerprint);
      if (!root || (await mayTrust(dialogs, view.window, found, root))) trust.setRoot(fingerprint, root);
    },
    ldapSearch: (_caller, server, base, query) => ldapSearch(server, base, query),
    publicCertificate: (_caller, source) => call('publicCertificate', source),
    mailCertificate: (_caller, name, der, ofContact) => mailCertificate(name, der, ofContact),
  };
  /** Of documents that are encrypted for people, only the envelopes come here. */
  const protection: PageHandlers<typeof protectionMembers> = {
    readRecipientCertificate: (_caller, file) => call('readRecipientCertificate', file),
    encryptForCertificates: (_caller, envelopes) => call('sealEnvelopes', envelopes),
    decryptWithCertificate: (_caller, envelopes, p12, password) => call('openEnvelope', envelopes, p12, password),
    ...profileSecurity(secrets, call),
  };
  /** For the core itself. */
  const sign = (request: UnlockedRequest, parentWindow?: string) => call('signPdf', request, parentWindow);
  return { handlers, protection, sign, stop: certificates.stop };
}
