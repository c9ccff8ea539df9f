/*
 * Hands four list commands for the present text to the list functions: bullets, numbers, one level
 * deeper and one level back. It reads no state, so no item shows a tick.
 */
import { t } from '../../../i18n';
import { useAppWindow } from '../../../window/hooks';
import { MenuItem, RibbonMenuButton } from '../../ribbon/RibbonMenu';
import { changeListLevel, toggleList } from './listMarks';

export function ListMenu({ iconOnly = false }) {
  const app = useAppWindow();
  // The two list kinds go through the same function and differ only in the word passed. The level
  // items pass a step, 1 for deeper and -1 for back, not a level to reach.
  return (
    <RibbonMenuButton
      iconOnly={iconOnly}
      icon="numberList"
      label={t('Liste à plusieurs niveaux')}
      title={t('Puces ou numéros par niveau (• – · ; 1. a. i.), niveau du paragraphe')}
    >
      <MenuItem icon="bulletList" onClick={() => toggleList(app, 'bullet')}>
        {t('Puces par niveau (• – ·)')}
      </MenuItem>
      <MenuItem icon="numberList" onClick={() => toggleList(app, 'number')}>
        {t('Numéros par niveau (1. a. i.)')}
      </MenuItem>
      <MenuItem icon="indentMore" onClick={() => changeListLevel(app, 1)}>
        {t('Niveau inférieur (décaler à droite)')}
      </MenuItem>
      <MenuItem icon="indentLess" onClick={() => changeListLevel(app, -1)}>
        {t('Niveau supérieur (décaler à gauche)')}
      </MenuItem>
    </RibbonMenuButton>
  );
}
