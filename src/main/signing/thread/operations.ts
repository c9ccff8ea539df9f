import type { Envelope } from '../../../core/protection/people/lockForPeople';
import type { VerifyOptions } from '../../../core/signing/report';
import type { SelfSignedRequest, SigningSource } from '../../../core/signing/request';
import { signatureTargets } from '../../../core/signing/signatureTargets';
import { setFontSource } from '../../../core/systemFonts/systemFonts';
import { t } from '../../i18n';
import { certificateInfo } from '../certificates/certificateInfo';
import { type ApprovedCertificate, verifySignatures } from '../checking/verifySignatures';
import { pfxIdentity } from '../keys/pfxIdentity';
import { repasswordPfx } from '../keys/repassword';
import { createSelfSignedCertificate } from '../keys/selfSigned';
import { signingIdentity } from '../keys/signingIdentity';
import { openEnvelope } from '../people/openEnvelope';
import { readRecipientCertificate } from '../people/recipientCertificate';
import { sealEnvelopes } from '../people/sealEnvelopes';
import { readSettingsFile, signSettings } from '../settings/settingsFile';
import { signPdf } from '../signPdf';
import { qualifiedAmong, storedAuthorities } from '../trustedLists/qualifiedAuthorities';
import type { CoreServices } from './coreServices';

/**
 * All that takes long, or needs large libraries, and so happens in a thread of its own: a document of thousands of pages
 * would hold up every window.
 */
export function createOperations(core: CoreServices) {
  setFontSource(core.readFont, core.readFontsFor);
  return {
    signPdf: (request: Parameters<typeof signPdf>[0], parentWindow?: string) => signPdf(request, core, parentWindow),
    signatureTargets,
    /** `listsFile` has the European authorities. */
    verifySignatures: (pdf: Uint8Array, options: VerifyOptions, approved: ApprovedCertificate[], listsFile: string) =>
      verifySignatures(
        pdf,
        options,
        approved,
        qualifiedAmong(() => storedAuthorities(listsFile)),
      ),
    async readTrustedLists(...request: Parameters<typeof import('../trustedLists/readTrustedLists').readTrustedLists>) {
      return (await import('../trustedLists/readTrustedLists')).readTrustedLists(...request);
    },
    readCertificate: async (p12: Uint8Array, password: string) =>
      certificateInfo((await pfxIdentity(p12, password)).certificate),
    createSelfSignedCertificate: async (request: SelfSignedRequest) => createSelfSignedCertificate(request),
    repasswordPfx,
    readRecipientCertificate: async (file: Uint8Array) => readRecipientCertificate(file),
    sealEnvelopes: async (envelopes: readonly Envelope[]) => sealEnvelopes(envelopes),
    openEnvelope,
    async protectPdf(...request: Parameters<typeof import('../../../core/protection/protectPdf').protectPdf>) {
      return (await import('../../../core/protection/protectPdf')).protectPdf(...request);
    },
    async publicCertificate(source: SigningSource) {
      if (!source.windowsCertificate && !source.p12) throw new Error(t('Choisissez un certificat.'));
      const { certificate } = await signingIdentity(source, core);
      return { der: certificate.der, name: certificateInfo(certificate).name };
    },
    signSettings: async (json: Uint8Array, source: SigningSource, parentWindow?: string) =>
      signSettings(json, await signingIdentity(source, core, parentWindow)),
    readSettings: async (...values: Parameters<typeof readSettingsFile>) => readSettingsFile(...values),
  };
}

export type SigningOperations = ReturnType<typeof createOperations>;
