import { t } from '../../i18n';
import type { ExportColors } from '../../state/exports/wordExport';
import { optionsOf } from '../kit/fields';

export const COLOR_OPTIONS = optionsOf<ExportColors>({
  color: t('Couleur'),
  gray: t('Niveaux de gris'),
  bw: t('Noir et blanc'),
});
