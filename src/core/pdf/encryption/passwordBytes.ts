import { t } from '../../i18n';
import type { Algorithm, DocumentSecurity } from '../../protection/security';
import { toPdfDocEncoding } from '../textString';

/** What a protection really encrypts with: RC4 can't leave out a part of a document. */
export const usedAlgorithm = ({
  algorithm = 'AES-256',
  scope = 'all',
}: Pick<DocumentSecurity, 'algorithm' | 'scope'>): Algorithm =>
  scope === 'all' || algorithm === 'AES-128' ? algorithm : 'AES-256';

/**
 * UTF-8 for AES-256, else PDFDocEncoding: fails with a sentence for letters that this lacks. Accents are composed, as
 * keyboards give them; "²" stays what it is.
 */
export function passwordBytes(password: string, algorithm: Algorithm): Uint8Array {
  const composed = password.normalize('NFC');
  const bytes = algorithm === 'AES-256' ? new TextEncoder().encode(composed) : toPdfDocEncoding(composed);
  if (!bytes)
    throw new Error(t('Ce mot de passe contient des caractères que seul le chiffrement AES 256 bits accepte.'));
  return bytes;
}
