/*
 * Shows the size, style, vertical place and orientation of the selected text box and lets them be
 * changed. Each control passes a function from the old box to the new one, which changeSelected
 * applies to the box as it is at that moment, not as it was when the tab was drawn. Defaults are
 * stored by leaving the property out: a box without valign stands at the top, one without
 * orientation is horizontal.
 */
import type { TextBox } from '../../../../core/advancedEditor/additions/advancedExtras';
import { t, ts } from '../../../i18n';
import { selectedBox } from '../../../state/advancedEditor/editorUi';
import { useAppWindow, useSlice } from '../../../window/hooks';
import type { Option } from '../../kit/controls/fields';
import { RibbonButton, RibbonStack } from '../../ribbon/RibbonButton';
import { RibbonGroup } from '../../ribbon/RibbonPanel';
import { ListField } from '../../ribbonTabs/formatControls';
import { BoxTools } from './boxTools';
import { changeSelected } from './changeBoxes';

const SIZES = [6, 7, 8, 9, 10, 11, 12, 14, 16, 18, 20, 24, 28, 36, 48];
/**
 * 'top' exists only in this list: choosing it removes valign from the box, and a box without
 * valign shows it.
 */
const PLACES: readonly Option<NonNullable<TextBox['valign']> | 'top'>[] = [
  { value: 'top', label: t('En haut') },
  { value: 'middle', label: t('Au milieu') },
  { value: 'bottom', label: t('En bas') },
];
const ORIENTATIONS: readonly Option<0 | 90 | 270>[] = [
  { value: 0, label: t('Horizontale') },
  { value: 90, label: t('Verticale, de haut en bas') },
  { value: 270, label: t('Verticale, de bas en haut') },
];

/** Between lines that run across the page and lines that run along it, its sides change places: the text still fits. */
function turnedText({ orientation, ...box }: TextBox, turn: 0 | 90 | 270): TextBox {
  // The negations reduce the turns to horizontal or vertical. From 0 to 90, a box of 200 by 50
  // becomes 50 by 200; from 90 to 270 it stays vertical and keeps its sides.
  const sides = !orientation === !turn ? {} : { width: box.height, height: box.width };
  // The old orientation was taken out in the parameters, so a turn of 0 spreads nothing and leaves
  // the property absent.
  return { ...box, ...sides, ...(turn && { orientation: turn }) };
}

/** While a text box is selected. */
export function TextBoxTab() {
  const app = useAppWindow();
  const box = useSlice(selectedBox);
  if (box?.kind !== 'text') return null;
  // The kind is tested again when the change is made, so a selection that has become something
  // else is left alone.
  const change = (change: (box: TextBox) => TextBox) => changeSelected(app, 'text', change);
  // A size outside the list is added in its place, so the field can show it: 13 comes between 12
  // and 14. SIZES is copied first, as sort changes the array it is called on.
  const sizes = SIZES.includes(box.size) ? SIZES : [...SIZES, box.size].sort((a, b) => a - b);
  return (
    <RibbonGroup label={t('Zone de texte')} icon="textBox">
      <RibbonStack>
        <ListField
          caption={t('Taille')}
          title={t('Taille')}
          value={box.size}
          options={sizes.map(size => ({ value: size, label: String(size).replace('.', ',') }))}
          onChange={size => change(box => ({ ...box, size }))}
        />
        <RibbonButton
          icon="bold"
          label={t('Gras')}
          pressed={box.bold}
          onClick={() => change(box => ({ ...box, bold: !box.bold }))}
        />
        <RibbonButton
          icon="italic"
          label={t('Italique')}
          pressed={box.italic}
          onClick={() => change(box => ({ ...box, italic: !box.italic }))}
        />
        <ListField
          name={t('Alignement vertical')}
          title={t('Alignement vertical du texte dans la zone')}
          value={box.valign ?? ('top' as const)}
          options={PLACES}
          onChange={place => change(({ valign: _, ...box }) => (place === 'top' ? box : { ...box, valign: place }))}
        />
        <ListField
          name={t('Orientation du texte')}
          title={t('Orientation du texte dans la zone')}
          value={box.orientation ?? (0 as const)}
          options={ORIENTATIONS}
          onChange={turn => change(box => turnedText(box, turn))}
        />
      </RibbonStack>
      <BoxTools
        pushTitle={t('Le texte situé sous la zone descend')}
        removeLabel={ts('Supprimer la zone', 'Supprimer la zone de texte')}
      />
    </RibbonGroup>
  );
}
