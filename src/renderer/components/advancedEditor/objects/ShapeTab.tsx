/*
 * Shows the stroke, fill and line width of the selected shape and lets them be changed. Each
 * choice goes through restyleShape, which writes it to two places: the selected box, by way of
 * changeSelected, and shapeLook, from which shapes drawn later take their look. The tab keeps no
 * copy of its own: its values come from the selected box, so a change shows once the box has been
 * updated.
 */
import type { ComponentProps } from 'react';
import { isPathShape } from '../../../../core/addedObjects/shapes';
import { PALETTE } from '../../../../core/comments/palette';
import type { NamedColor, Rgb } from '../../../../core/geometry/color';
import { french } from '../../../../core/i18n';
import { t } from '../../../i18n';
import { selectedBox } from '../../../state/advancedEditor/editorUi';
import type { AppWindow } from '../../../window/appWindow';
import { useAppWindow, useSlice } from '../../../window/hooks';
import { RibbonGroup } from '../../ribbon/RibbonPanel';
import { ListField, SwatchRow } from '../../ribbonTabs/formatControls';
import { BoxTools } from './boxTools';
import { changeSelected } from './changeBoxes';
import { type ShapeLook, shapeLook } from './looks';

/**
 * A null color is a real choice here, no stroke or no fill, which a NamedColor has no value for.
 */
type Swatch = Omit<NamedColor, 'color'> & { color: Rgb | null };

const STROKES: readonly Swatch[] = [{ name: french('Sans trait'), color: null }, ...PALETTE];
const FILLS: readonly Swatch[] = [
  { name: french('Sans remplissage'), color: null },
  ...PALETTE,
  { name: french('Gris clair'), color: [0.9, 0.9, 0.9] },
];
const WIDTHS = [0.5, 1, 1.5, 2, 3, 4, 6];

/** The next shapes look like it. */
export function restyleShape(app: AppWindow, change: Partial<ShapeLook>) {
  // changeSelected tests the kind too, but without this return shapeLook would be changed even
  // when no shape is selected.
  if (app.get(selectedBox)?.kind !== 'shape') return;
  changeSelected(app, 'shape', box => ({ ...box, ...change }));
  app.set(shapeLook, change);
}

/** While an added shape is selected. */
export function ShapeTab() {
  const app = useAppWindow();
  const box = useSlice(selectedBox);
  if (box?.kind !== 'shape') return null;
  // A width outside the usual ones must still appear in the list: 2.5 gives 0.5, 1, 1.5, 2, 2.5,
  // 3, 4, 6. The copy keeps WIDTHS itself unchanged, and the comparison by number is needed
  // because a plain sort compares text and would put 10 before 2.
  const widths = WIDTHS.includes(box.lineWidth) ? WIDTHS : [...WIDTHS, box.lineWidth].sort((a, b) => a - b);
  return (
    <RibbonGroup label={t('Forme')} icon="rectangle">
      <div className="shape-colors">
        <ColorRow
          caption={t('Trait')}
          label={t('Couleur du trait')}
          swatches={STROKES}
          value={box.stroke}
          onChange={stroke => restyleShape(app, { stroke })}
        />
        {!isPathShape(box.shape) && (
          <ColorRow
            caption={t('Fond')}
            label={t('Remplissage')}
            swatches={FILLS}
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

interface ColorRowProps extends ComponentProps<typeof SwatchRow<Rgb | null>> {
  caption: string;
}

const ColorRow = ({ caption, ...row }: ColorRowProps) => (
  <div className="shape-color-row">
    <span>{caption}</span>
    <SwatchRow {...row} />
  </div>
);
