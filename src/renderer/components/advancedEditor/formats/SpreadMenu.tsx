/*
 * Offers the two alignments that stretch the last line too, between words or between characters.
 * It reads the alignment of the present paragraph for the ticks and sets a new one through the
 * same function for both items.
 */
import { t } from '../../../i18n';
import { useAppWindow, useSlice } from '../../../window/hooks';
import { MenuItem, RibbonMenuButton } from '../../ribbon/RibbonMenu';
import { setAlign } from './alignParagraph';
import { alignOf, presentParagraph } from './presentParagraph';

/** The alignments that also spread the last line. */
export function SpreadMenu() {
  const app = useAppWindow();
  const align = useSlice(presentParagraph, present => present && alignOf(present));
  // Both values begin with the same word, so one test presses the button for either. The double
  // negation turns a missing paragraph into a plain false.
  return (
    <RibbonMenuButton iconOnly icon="zoomWidth" label={t('Distribué')} pressed={!!align?.startsWith('distribute')}>
      <MenuItem
        checked={align === 'distribute'}
        title={t('Toutes les lignes, la dernière comprise, sur toute la largeur (écart entre les mots)')}
        onClick={() => setAlign(app, 'distribute')}
      >
        {t('Distribué')}
      </MenuItem>
      <MenuItem
        checked={align === 'distributeChars'}
        title={t('Toutes les lignes sur toute la largeur, l’écart réparti entre chaque caractère')}
        onClick={() => setAlign(app, 'distributeChars')}
      >
        {t('Distribution des caractères')}
      </MenuItem>
    </RibbonMenuButton>
  );
}
