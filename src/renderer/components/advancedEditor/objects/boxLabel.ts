import { shapeLabel } from '../../../../core/addedObjects/shapes';
import type { ExtraBox } from '../../../../core/advancedEditor/additions/advancedExtras';
import { t } from '../../../i18n';

export const KIND_LABEL: Readonly<Record<ExtraBox['kind'], string>> = {
  text: t('Zone de texte'),
  image: t('Image'),
  table: t('Tableau'),
  shape: t('Forme'),
};

/** What tells a box from others of its kind. */
export function boxLabel(box: ExtraBox) {
  switch (box.kind) {
    case 'image':
      return box.name || t('Image');
    case 'text':
      return box.text.trim().slice(0, 40) || t('(vide)');
    case 'table':
      return t('{rows} × {cols}', { rows: box.cells.length, cols: box.cells[0]?.length ?? 0 });
    case 'shape':
      return shapeLabel(box.shape);
  }
}
