import type { protectionMembers } from '../../bridge/protection';
import type { DocumentSecurity } from '../../core/protection/security';
import { isRecord, parseJson } from '../../shared/json';
import { t } from '../i18n';
import type { PageHandlers } from '../shell/serve';
import type { ProtectedStorage } from '../system/protectedStorage';
import type { CallOperation } from './thread/startSigningThread';

/** Marks them: no other secret protects a document. */
const KIND = 'creationProfile';

/**
 * What creation profiles protect with. Pages keep its protected form, in which all of it is: with the older ciphers,
 * whoever could put a password of his own beside a stored one would find that in the file.
 */
export function profileSecurity(
  storage: ProtectedStorage,
  call: CallOperation,
): PageHandlers<
  Pick<typeof protectionMembers, 'protectProfileSecurity' | 'checkProfileSecurity' | 'protectCreatedPdf'>
> {
  async function read(form: string) {
    if (!form) throw new Error(t('Profil de création : aucun mot de passe enregistré pour la protection.'));
    if (!(await storage.isAvailable()))
      throw new Error(
        t('Le chiffrement de Windows n’est pas disponible : le mot de passe du profil ne peut pas être relu.'),
      );
    const kept = parseJson(await storage.read(form));
    if (!isRecord(kept) || !kept[KIND])
      throw new Error(t('Le mot de passe enregistré ne peut pas être relu sur ce poste : saisissez-le de nouveau.'));
    return kept[KIND] as DocumentSecurity;
  }
  return {
    protectProfileSecurity: (_caller, security) => storage.protect(JSON.stringify({ [KIND]: security })),
    async checkProfileSecurity(_caller, form) {
      await read(form);
    },
    protectCreatedPdf: async (_caller, pdf, form, isForWeb) => call('protectPdf', pdf, await read(form), isForWeb),
  };
}
