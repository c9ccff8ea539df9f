import { t } from '../../../i18n';
import { Button } from '../../kit/controls/Button';

/** After a run of which something is left to do. */
export const RemoveDoneButton = ({ onClick }: { onClick(): void }) => (
  <Button
    title={t('Retirer de la liste les fichiers traités sans erreur, pour relancer sur les autres')}
    onClick={onClick}
  >
    {t('Retirer les fichiers traités')}
  </Button>
);
