/*
 * Gives the names of the box kinds and, separately, the mark that tells one box from others of its
 * kind, so that callers can combine them.
 */
import { shapeLabel } from '../../../../core/addedObjects/shapes';
import type { ExtraBox } from '../../../../core/advancedEditor/additions/advancedExtras';
import { t } from '../../../i18n';

export const KIND_LABEL: Readonly<Record<ExtraBox['kind'], string>> = {
  text: t('Zone de texte'),
  image: t('Image'),
  table: t('Tableau'),
  shape: t('Forme'),
};

const MOST_LETTERS = 40;

/** What tells it from others of its kind. */
export function boxLabel(box: ExtraBox): string {
  switch (box.kind) {
    case 'image':
      return box.name || t('Image');
    case 'text':
      return box.text.trim().slice(0, MOST_LETTERS) || t('(vide)');
    case 'shape':
      return shapeLabel(box.shape);
    case 'table':
      // Columns are counted in the first row: three rows that start with one of two cells give 3 ×
      // 2, and no rows give 0 × 0.
      return t('{rows} × {cols}', { rows: box.cells.length, cols: box.cells[0]?.length ?? 0 });
  }
}
