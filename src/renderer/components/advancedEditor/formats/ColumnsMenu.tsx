/*
 * Offers one, two or three text columns for the present paragraph and ticks the number it has now.
 */
import { t } from '../../../i18n';
import { useAppWindow, useSlice } from '../../../window/hooks';
import { MenuItem, RibbonMenuButton } from '../../ribbon/RibbonMenu';
import { presentParagraph } from './presentParagraph';
import { setParagraph } from './setParagraph';

export function ColumnsMenu({ iconOnly = false }) {
  const app = useAppWindow();
  // A paragraph without a column setting counts as 1, and with no present paragraph no item is
  // ticked. Choosing one column stores undefined instead of 1, which reads back here as 1.
  const present = useSlice(presentParagraph, present => present && (present.edit.style?.columns ?? 1));
  return (
    <RibbonMenuButton
      iconOnly={iconOnly}
      icon="grid"
      label={t('Colonnes')}
      title={t('Texte du paragraphe en colonnes')}
    >
      {[1, 2, 3].map(n => (
        <MenuItem key={n} checked={n === present} onClick={() => setParagraph(app, { columns: n > 1 ? n : undefined })}>
          {n > 1 ? t('{n} colonnes', { n }) : t('Une colonne')}
        </MenuItem>
      ))}
    </RibbonMenuButton>
  );
}
