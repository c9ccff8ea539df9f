/*
 * Names an added box by its kind followed by a mark of its own, such as a file name, the start of
 * its text or its number of rows and columns.
 */
import { shapeLabel } from '../../../../core/addedObjects/shapes';
import type { ExtraBox } from '../../../../core/advancedEditor/additions/advancedExtras';
import { t } from '../../../i18n';

const KIND_LABEL: Readonly<Record<ExtraBox['kind'], string>> = {
  text: t('Zone de texte'),
  image: t('Image'),
  table: t('Tableau'),
  shape: t('Forme'),
};

/** An added box by its kind and what tells it from others of that kind. */
export const boxLabel = (box: ExtraBox) => t('{name} : {value}', { name: KIND_LABEL[box.kind], value: markOf(box) });

function markOf(box: ExtraBox) {
  switch (box.kind) {
    case 'image':
      return box.name || t('Image');
    case 'text':
      // Trimmed before it is cut, so leading blanks don't use up the 40 characters, and a text of
      // blanks alone counts as empty.
      return box.text.trim().slice(0, 40) || t('(vide)');
    case 'table':
      return t('{rows} × {cols}', { rows: box.cells.length, cols: box.cells[0]?.length ?? 0 });
    case 'shape':
      return shapeLabel(box.shape);
  }
}
