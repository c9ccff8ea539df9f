import { certificationLevel } from '../../../../core/forms/signatureFields';
import { withoutOldAnswers } from '../../../../core/forms/xfa/withoutOldAnswers';
import { withoutPdf } from '../../../../shared/fileName';
import { t } from '../../../i18n';
import { type DocumentSource, editableDoc } from '../../../pdf/opening/source';
import { documentState } from '../../../state/document/document';
import { encryptionOfDocument } from '../../../state/document/encryption';
import type { ActionWindow } from '../../../window/appWindow';
import { saveCopy } from '../../files/saving/saveCopy';
import { askConfirm } from '../../kit/dialogs/prompts';

/** Saves the form with its answers beside the document, which stays as it is. */
export const saveXfaForm = (app: ActionWindow, source: DocumentSource, fill: () => Promise<Uint8Array>) =>
  saveCopy(app, {
    of: 'pages',
    name: `${withoutPdf(source.name)}${t(' (rempli).pdf')}`,
    asks: () => agreesToSignatures(source),
    async make() {
      const { password = '' } = source;
      // The document may have been locked since its file was opened.
      const security = (await encryptionOfDocument(app, app.get(documentState).extras)) ?? source.security;
      const bytes = await withoutOldAnswers(await fill(), password, { security, passwords: [password] });
      return { bytes, removedTexts: [] };
    },
    says: (_, location) => t('Formulaire XFA rempli enregistré : {location}', { location }),
  });

async function agreesToSignatures(source: DocumentSource) {
  const { signatureCount: signed } = source;
  if (!signed) return true;
  const isFinal = certificationLevel(await editableDoc(source)) === 1;
  return askConfirm({
    title: t('Document signé'),
    message: isFinal
      ? t(
          'L’auteur a certifié ce formulaire sans permettre aucune modification : une fois rempli, il ne sera plus certifié. Continuer ?',
        )
      : t(
          'Ce formulaire porte {signed} {signed|signature numérique|signatures numériques}. La copie remplie {signed|la|les} garde, et les lecteurs PDF diront qu’il a été rempli après. Continuer ?',
          { signed },
        ),
    confirm: t('Enregistrer'),
  });
}
