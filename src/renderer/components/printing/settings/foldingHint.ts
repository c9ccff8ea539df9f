/*
 * Builds the instructions for folding and assembling a printed booklet by joining up to three
 * sentences. The first follows from settings.poses, the middle one from the binding that
 * bookletBinding works out, and the last from settings.bookletPrint.
 */
import { bookletBinding } from '../../../../core/printing/settings/layoutFrom';
import type { PrintLayoutSettings } from '../../../../core/printing/settings/layoutSettings';
import { t } from '../../../i18n';

/**
 * Keyed by poses. The texts are joined without a separator, so those that may follow one of these
 * begin with a space.
 */
const FOLDING = {
  2: t('Imprimez en recto verso, retournement sur le bord court, puis pliez les feuilles au milieu.'),
  4: t(
    'Un cahier de 8 pages par feuille : pliez la feuille en deux de haut en bas (le haut derrière), puis de gauche à droite (la gauche derrière), et coupez la tête.',
  ),
  8: t(
    'Un cahier de 16 pages par feuille : pliez la gauche derrière, puis le haut derrière, puis encore la gauche derrière, et coupez la tête et le bord.',
  ),
};
/**
 * Keyed by bookletPrint. Plain 'duplex' adds nothing to the hint.
 */
const PRINTING = {
  duplex: '',
  duplexTumble: t(' Verso tourné d’un demi-tour : la feuille se retourne de haut en bas.'),
  turn: t(
    ' Retiration : imprimez la même face des deux côtés, la feuille retournée de gauche à droite, puis coupez-la au milieu : deux cahiers identiques.',
  ),
  tumble: t(
    ' Retiration basculée : imprimez la même face des deux côtés, la feuille retournée de haut en bas, puis coupez-la au milieu : deux cahiers identiques.',
  ),
};

/** How a booklet comes out of the printed sheets. */
export const foldingHint = (settings: PrintLayoutSettings) =>
  FOLDING[settings.poses] + (settings.poses === 2 ? '' : gathering(settings)) + PRINTING[settings.bookletPrint];

/**
 * Asked for with 4 or 8 poses, not with 2. A saddle binding nests all the sheets; otherwise sheets
 * are nested within a signature only when it has more than one, and the signatures are then
 * gathered in order.
 */
function gathering(settings: PrintLayoutSettings) {
  const { binding, sheetsPerSignature } = bookletBinding(settings);
  if (binding === 'saddle')
    return t(' Emboîtez ensuite les feuilles pliées les unes dans les autres, dans l’ordre, et piquez-les au dos.');
  return sheetsPerSignature > 1
    ? t(' Emboîtez les feuilles pliées de chaque cahier, puis rassemblez les cahiers dans l’ordre.')
    : t(' Rassemblez ensuite les cahiers dans l’ordre.');
}
