/*
 * Explains the conversion in a small dialog and starts it when the answer is given. Closing and
 * converting are separate paths: closing only resets fields of the `advancedEditor` slice, while
 * the answer hands the window to `convert`. Whether the dialog is due is not read here, so that is
 * up to whoever renders it.
 */
import { t } from '../../i18n';
import { advancedEditor } from '../../state/frame/frame';
import { useAppWindow } from '../../window/hooks';
import { Dialog } from '../kit/dialogs/Dialog';
import { convert } from './openEditor';

/** What the editor does with the document, before it is opened. */
export default function AdvancedEditIntro() {
  const app = useAppWindow();
  // Both fields are reset together, so that a `roomFor` set for this opening doesn't outlive a
  // dialog that was closed without converting.
  const close = () => app.set(advancedEditor, { intro: false, roomFor: null });
  return (
    <Dialog
      title={t('Rendre le document éditable')}
      size="small"
      onClose={close}
      answer={{ label: t('Convertir'), give: () => void convert(app) }}
    >
      <p>
        {t(
          'Le document s’ouvre comme dans un traitement de texte : chaque paragraphe se modifie librement (texte, police, taille, gras, italique, souligné, barré, couleur, alignement, puces, retraits, interligne, styles), sans cadres. Les images, traits et couleurs de fond suivent le texte.',
        )}
      </p>
      <p>
        {t(
          'En fermant l’éditeur avancé, seuls les paragraphes modifiés sont réécrits ; le reste du PDF (signets, liens, formulaires, commentaires) est conservé. Le document d’origine n’est modifié qu’à l’enregistrement, et Ctrl+Z annule l’ensemble.',
        )}
      </p>
      <p className="hint">
        {t(
          'Pages scannées : utilisez plutôt « Modifier le texte » (proposé automatiquement) : un clic sur une ligne reconnaît son texte, qui se corrige sur place ; le reste de l’image est gardé.',
        )}
      </p>
    </Dialog>
  );
}
