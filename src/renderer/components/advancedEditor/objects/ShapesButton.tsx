/*
 * Offers the shape kinds in a ribbon menu; a choice only starts the drawing through startShape,
 * and the shape itself comes once it has been drawn on the page.
 */
import { SHAPE_KINDS, type ShapeKind, shapeLabel } from '../../../../core/addedObjects/shapes';
import { t } from '../../../i18n';
import { editorUi } from '../../../state/advancedEditor/editorUi';
import { useAppWindow, useSlice } from '../../../window/hooks';
import { MenuChoice, RibbonMenuButton } from '../../ribbon/RibbonMenu';
import { startShape } from './draw';
import { ShapeIcon } from './ShapeIcon';

/**
 * Object.keys is typed as plain strings, hence the cast; the order of the keys in SHAPE_KINDS is
 * the order of the menu.
 */
export const SHAPES = Object.keys(SHAPE_KINDS) as ShapeKind[];

export function ShapesButton() {
  const app = useAppWindow();
  // Drawing a picture or a table zone leaves this button unpressed.
  const isDrawing = useSlice(editorUi, ({ drawing }) => drawing?.kind === 'shape');
  return (
    <RibbonMenuButton
      icon="rectangle"
      label={t('Formes')}
      title={t('Dessiner une forme sur la page : rectangle, ellipse, triangle, ligne, flèche, étoile, main levée')}
      pressed={isDrawing}
    >
      {SHAPES.map(shape => (
        <MenuChoice key={shape} onClick={() => startShape(app, shape)}>
          <ShapeIcon shape={shape} />
          <span className="menu-item-label">{shapeLabel(shape)}</span>
        </MenuChoice>
      ))}
    </RibbonMenuButton>
  );
}
