import type { ColorMode } from '../../../core/images/pixelColors';
import { t } from '../../i18n';
import { optionsOf } from '../kit/controls/fields';

export const COLOR_OPTIONS = optionsOf<ColorMode>({
  color: t('Couleur'),
  gray: t('Niveaux de gris'),
  bw: t('Noir et blanc'),
});
