import { t } from '../../../i18n';
import type { DocumentSource } from '../../../pdf/opening/source';
import { askVersions } from '../../../pdf/versions/askVersions';
import type { ActionWindow } from '../../../window/appWindow';
import { askConfirm } from '../../kit/dialogs/prompts';

/**
 * An opened file for others, without the earlier versions that it may still hold. Where it can't lose them, the user is
 * asked: null when he doesn't want it to leave so.
 */
export async function presentFile(app: ActionWindow, source: DocumentSource): Promise<Uint8Array | null> {
  const { bytes, password, signatureCount, damaged, encryption } = source;
  if (damaged || encryption) return bytes;
  if (!signatureCount) return (await askVersions({ file: bytes }, 'present', { password }, app.signal)) ?? bytes;
  // Each signature makes a version too. Only those that were kept say what nobody has signed.
  const versions = await askVersions({ file: bytes }, 'list', { password }, app.signal);
  if (!versions.some(({ isKept }) => isKept)) return bytes;
  const agrees = await askConfirm({
    title: t('Versions précédentes'),
    message: t(
      'Ce fichier signé garde ses versions précédentes : ses destinataires pourront les lire. Les retirer lui ferait perdre ses signatures. Continuer ?',
    ),
    confirm: t('Continuer'),
  });
  return agrees ? bytes : null;
}
