import { isPathShape } from '../../../../core/addedObjects/shapes';
import { PALETTE } from '../../../../core/comments/palette';
import { hexOf, type NamedColor, type Rgb, sameColor } from '../../../../core/document/color';
import { french } from '../../../../core/i18n';
import { t } from '../../../i18n';
import { selectedBox } from '../../../state/advancedEditor/editorUi';
import type { AppWindow } from '../../../window/appWindow';
import { useAppWindow, useSlice } from '../../../window/hooks';
import { classes } from '../../kit/classes';
import { RibbonGroup } from '../../ribbon/RibbonPanel';
import { ListField } from '../../ribbonTabs/formatControls';
import { BoxTools } from './boxTools';
import { changeSelected } from './changeBoxes';
import { type ShapeLook, shapeLook } from './looks';

const FILLS: readonly NamedColor[] = [...PALETTE, { name: french('Gris clair'), color: [0.9, 0.9, 0.9] }];
const WIDTHS = [0.5, 1, 1.5, 2, 3, 4, 6];

/** The next shapes look like it. */
export function restyleShape(app: AppWindow, change: Partial<ShapeLook>) {
  if (app.get(selectedBox)?.kind !== 'shape') return;
  changeSelected(app, 'shape', box => ({ ...box, ...change }));
  app.set(shapeLook, change);
}

/** While an added shape is selected. */
export function ShapeTab() {
  const app = useAppWindow();
  const box = useSlice(selectedBox);
  if (box?.kind !== 'shape') return null;
  const widths = WIDTHS.includes(box.lineWidth) ? WIDTHS : [...WIDTHS, box.lineWidth].sort((a, b) => a - b);
  return (
    <RibbonGroup label={t('Forme')} icon="rectangle">
      <div className="shape-colors">
        <ColorRow
          caption={t('Trait')}
          label={t('Couleur du trait')}
          none={t('Sans trait')}
          colors={PALETTE}
          value={box.stroke}
          onChange={stroke => restyleShape(app, { stroke })}
        />
        {!isPathShape(box.shape) && (
          <ColorRow
            caption={t('Fond')}
            label={t('Remplissage')}
            none={t('Sans remplissage')}
            colors={FILLS}
            value={box.fill}
            onChange={fill => restyleShape(app, { fill })}
          />
        )}
        <ListField
          name={t('Épaisseur du trait')}
          title={t('Épaisseur du trait')}
          value={box.lineWidth}
          options={widths.map(width => ({ value: width, label: `${String(width).replace('.', ',')} pt` }))}
          onChange={lineWidth => restyleShape(app, { lineWidth })}
        />
      </div>
      <BoxTools pushTitle={t('Le texte situé sous la forme descend')} removeLabel={t('Supprimer la forme')} />
    </RibbonGroup>
  );
}

interface ColorRowProps {
  caption: string;
  label: string;
  none: string;
  colors: readonly NamedColor[];
  value: Rgb | null;
  onChange(color: Rgb | null): void;
}

/** Buttons and no radio inputs: the ribbon's arrows pass through them without choosing. */
function ColorRow({ caption, label, none, colors, value, onChange }: ColorRowProps) {
  const swatches = [{ name: none, color: null }, ...colors.map(({ name, color }) => ({ name: t(name), color }))];
  return (
    <div className="shape-color-row">
      <span>{caption}</span>
      <div className="colors" role="radiogroup" aria-label={label}>
        {swatches.map(({ name, color }) => {
          const isChosen = color && value ? sameColor(color, value) : color === value;
          return (
            // biome-ignore lint/a11y/useSemanticElements: see above
            <button
              key={name}
              type="button"
              role="radio"
              aria-checked={isChosen}
              className={classes('swatch', isChosen && 'chosen')}
              style={color ? { background: hexOf(color) } : undefined}
              aria-label={name}
              title={name}
              onClick={() => onChange(color)}
            >
              {!color && '∅'}
            </button>
          );
        })}
      </div>
    </div>
  );
}
