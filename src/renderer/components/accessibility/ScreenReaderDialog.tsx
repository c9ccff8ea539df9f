import { t } from '../../i18n';
import { Dialog } from '../kit/dialogs/Dialog';
import { AccessibilityOptions } from './AccessibilityOptions';

export default function ScreenReaderDialog({ onClose }: { onClose(): void }) {
  return (
    <Dialog title={t('Options d’accessibilité')} size="medium" onClose={onClose}>
      <p>
        {t(
          'Un lecteur d’écran est actif sur ce poste. Voici les réglages qui l’aident à lire les documents ; ils restent dans Fichier › Options › Affichage › Accessibilité.',
        )}
      </p>
      <AccessibilityOptions />
    </Dialog>
  );
}
