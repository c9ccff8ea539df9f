import { t } from '../../i18n';
import { Button } from '../kit/Button';
import { Dialog } from '../kit/Dialog';
import { AccessibilityOptions } from './AccessibilityOptions';

export default function ScreenReaderDialog({ onClose }: { onClose(): void }) {
  return (
    <Dialog
      title={t('Options d’accessibilité')}
      size="medium"
      onClose={onClose}
      footer={
        <Button kind="primary" autoFocus onClick={onClose}>
          {t('OK')}
        </Button>
      }
    >
      <p>
        {t(
          'Un lecteur d’écran est actif sur ce poste. Voici les réglages qui l’aident à lire les documents ; ils restent dans Fichier › Options › Accessibilité.',
        )}
      </p>
      <AccessibilityOptions />
    </Dialog>
  );
}
