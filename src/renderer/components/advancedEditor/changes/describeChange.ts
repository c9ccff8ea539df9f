import { shapeLabel } from '../../../../core/addedObjects/shapes';
import type { ExtraBox } from '../../../../core/advancedEditor/additions/advancedExtras';
import type { Change } from '../../../../core/advancedEditor/changes/followedChanges';
import { printedText } from '../../../../core/text/edits/makeEdit';
import { t } from '../../../i18n';

const FIRST_LETTERS = 30;

function textOfBox(box: ExtraBox | undefined): string {
  if (!box) return '';
  if (box.kind === 'text') return box.text;
  if (box.kind === 'table')
    return box.cells
      .map(row => row.filter(Boolean).join(' | '))
      .filter(Boolean)
      .join('\n');
  return box.kind === 'shape' ? shapeLabel(box.shape) : box.name || t('Image');
}

/** The name of a change, and the texts that it has changed into each other. `n` is the number of its page. */
export function describeChange(change: Change, n: number): { label: string; before: string; after: string } {
  if (change.kind === 'page') return { label: t('Page {n} ajoutée', { n }), before: '', after: t('(page)') };
  if (change.kind === 'box') {
    const { before, after } = change;
    const label = !before
      ? t('Objet ajouté, page {n}', { n })
      : after
        ? t('Objet modifié, page {n}', { n })
        : t('Objet supprimé, page {n}', { n });
    return { label, before: textOfBox(before), after: textOfBox(after) };
  }
  const [was, is] = [change.before.edit, change.after.edit];
  const known = was ?? is;
  const printed = known ? printedText(known) : '';
  const before = (was?.text ?? printed).trimEnd();
  const text = before.slice(0, FIRST_LETTERS) || '…';
  return { label: t('Page {n} : {text}', { n, text }), before, after: (is?.text ?? printed).trimEnd() };
}
