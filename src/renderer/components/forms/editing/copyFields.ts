// Fields on their clipboard. A pasted one is new: nothing of its file comes along but its looks and what it does.

import { joining } from '../../../../core/forms/fields/changeFields';
import { copyOf, onSheet } from '../../../../core/forms/fields/copiesOnPages';
import { withDetails } from '../../../../core/forms/fields/fieldDetails';
import { fieldNamer } from '../../../../core/forms/fields/fieldNames';
import type { FormField } from '../../../../core/forms/fields/formField';
import { freeValue } from '../../../../core/forms/fields/newField';
import { applyLinear, invertMatrix, moveRect, type Point } from '../../../../core/geometry/geometry';
import { readingMatrix } from '../../../../core/geometry/viewGeometry';
import { besideOthers, bringOnto, moveWithin } from '../../../../core/placed/placeOnSheet';
import { t } from '../../../i18n';
import type { DocumentSource } from '../../../pdf/opening/source';
import { fieldDetails } from '../../../pdf/reading/fileActions';
import { objectsUi } from '../../../state/addedObjects';
import { commentClipboard } from '../../../state/comments/commentClipboard';
import { putFields, removeFields, takenNames } from '../../../state/forms/fieldEditing';
import { readForms } from '../../../state/forms/forms';
import { setStatus } from '../../../state/frame/status';
import type { AppWindow } from '../../../window/appWindow';
import { pageNumberOf } from '../../actions/followTarget';
import { holdsPicture } from '../../kit/pictureClipboard';
import { fieldClipboard } from './fieldClipboard';
import { pageInWork, radioGroup, selectedFields } from './selectedFields';

/** In points, to the right and down as it is seen. */
const BESIDE: Point = [12, -12];

/** With what its file says of it. */
export async function wholeCopy(app: AppWindow, source: DocumentSource | undefined, field: FormField) {
  if (!field.origin || !source) return copyOf(field);
  const details = await fieldDetails(source, field.origin, index => pageNumberOf(app, source.id, index));
  return copyOf(withDetails(field, details));
}

export async function copySelected(app: AppWindow, cuts: boolean) {
  const selected = selectedFields(app);
  if (!selected) return;
  const { page, fields } = selected;
  const copied = {
    fields: await Promise.all(fields.map(field => wholeCopy(app, page.source, field))),
    from: page.sheet,
  };
  // What may not be removed is not taken either.
  if (cuts && !removeFields(app, new Map([[page.id, fields]]))) return;
  // What was copied last is pasted.
  app.set(commentClipboard, { comments: [] });
  app.set(objectsUi, { clipboard: null });
  app.set(fieldClipboard, { copied });
  setStatus(
    app,
    t('{length} champ(s) {x} : Ctrl + V pour les coller sur la page affichée.', {
      length: fields.length,
      x: cuts ? t('coupé(s)') : t('copié(s)'),
    }),
  );
  // If another program holds the clipboard, they can still be pasted here.
  await navigator.clipboard.writeText(fields.map(({ name }) => name).join('\n')).catch(() => {});
}

/** Radio buttons join the group of their name, each with an answer of its own; all others get a name that is free. */
function settle(app: AppWindow, copies: readonly FormField[]): FormField[] {
  const names = fieldNamer(takenNames(app, 'text'));
  const groups = fieldNamer(takenNames(app, 'radio'));
  const groupNames = new Map<string, string>();
  const joined = new Map<string, readonly FormField[]>();
  return copies.map(({ sameAs, ...copy }) => {
    if (copy.kind !== 'radio') return { ...copy, name: names.free(copy.name) };
    const name = groupNames.get(copy.name) ?? groups.free(copy.name);
    groupNames.set(copy.name, name);
    const group = joined.get(name) ?? radioGroup(app, name);
    const exportValue = freeValue(
      copy.exportValue ?? '',
      group.map(field => field.exportValue ?? ''),
      x => t('{exportValue} (copie {x})', { exportValue: copy.exportValue, x }),
    );
    const radio = { ...joining(copy, group[0]), name, exportValue };
    joined.set(name, [...group, radio]);
    return radio;
  });
}

/** Beside the fields, a picture that was copied since in another program is wanted; they took the place of an older one. */
export async function pasteCopied(app: AppWindow, isEditing: boolean) {
  if (isEditing || !(await holdsPicture())) return pasteFields(app);
  return (await import('../../addedObjects/pictures')).pastePicture(app);
}

/** On the page in view. */
export async function pasteFields(app: AppWindow) {
  const { copied } = app.get(fieldClipboard);
  await readForms(app);
  const page = pageInWork(app);
  if (!copied || !page) return;
  const upright = copied.fields.map(field => onSheet(copyOf(field), copied.from, page.sheet));
  const placed = bringOnto(upright, page.sheet.size.view);
  const rects = placed.map(({ rect }) => rect);
  const step = applyLinear(invertMatrix(readingMatrix(page.rotation)), BESIDE);
  const beside = besideOthers(
    rects,
    page.fields.map(({ rect }) => rect),
    step,
  );
  const by = moveWithin(beside, rects, page.sheet.size.view);
  const pasted = settle(
    app,
    placed.map(field => ({ ...field, rect: moveRect(field.rect, by) })),
  );
  if (putFields(app, new Map([[page.id, pasted]])))
    setStatus(app, t('{length} champ(s) collé(s) page {x}.', { length: pasted.length, x: page.number }));
}
