import type { CertificateInfo } from '../../core/signing/request';
import { t } from '../i18n';
import type { CoreServices } from './thread/coreServices';

/** The certificates of the system and of its cards. Their keys stay where they are. */
export interface SystemCertificates extends Pick<CoreServices, 'certificateChain' | 'signDigest'> {
  /** Those that can sign; null without the helper program, which alone reaches them. */
  list(): Promise<CertificateInfo[] | null>;
  /** Adds a certificate file, and gives its thumbprint. */
  add(p12: Uint8Array, password: string): Promise<string>;
  stop(): void;
}

export function createSystemCertificates(): SystemCertificates {
  const missing = async (): Promise<never> => {
    throw new Error(t('Magasin de certificats : Windows seulement.'));
  };
  return { list: async () => null, add: missing, certificateChain: missing, signDigest: missing, stop() {} };
}
