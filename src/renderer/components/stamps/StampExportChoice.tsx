import { t } from '../../i18n';
import type { StampFormat } from '../../pdf/pictures/stampFiles';
import { Button } from '../kit/controls/Button';
import { Row } from '../kit/controls/fields';

interface StampExportChoiceProps {
  /** Of the stamps. */
  count: number;
  onExport(format: StampFormat): void;
  onCancel(): void;
}

export function StampExportChoice({ count, onExport, onCancel }: StampExportChoiceProps) {
  return (
    <Row role="group" aria-label={t('Exporter les tampons')}>
      <span>
        {count > 1
          ? t('Exporter vos {count} tampons, un fichier par tampon :', { count })
          : t('Exporter votre tampon, un fichier par tampon :')}
      </span>
      <Button title={t('Un PDF à la taille de chaque tampon')} onClick={() => onExport('pdf')}>
        {t('En PDF')}
      </Button>
      <Button
        title={t('L’image d’origine des tampons images, un PNG pour les tampons texte')}
        onClick={() => onExport('image')}
      >
        {t('En images')}
      </Button>
      <Button onClick={onCancel}>{t('Annuler')}</Button>
    </Row>
  );
}
