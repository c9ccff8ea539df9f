import { type FieldKind, isBoxKind } from '../../../../core/forms/fieldKinds';
import { joining } from '../../../../core/forms/fields/changeFields';
import { suggestName } from '../../../../core/forms/fields/fieldNames';
import type { FormField } from '../../../../core/forms/fields/formField';
import { defaultFieldBox, freeValue, newField, numberedChoice } from '../../../../core/forms/fields/newField';
import type { Point, Rect } from '../../../../core/geometry/geometry';
import { pointFromViewFraction } from '../../../../core/geometry/viewGeometry';
import { clampRect } from '../../../../core/links/linkLayout';
import { fieldEditing, mayEditFields, takenNames } from '../../../state/forms/fieldEditing';
import { readForms } from '../../../state/forms/forms';
import type { AppWindow } from '../../../window/appWindow';
import type { PageFrame } from '../../kit/pageLayers/pageFrame';
import { formPage, radioGroup } from './selectedFields';

/** In points. What was traced is smaller by mistake; a square that is printed for a tick may be small. */
const [LEAST_TRACED, LEAST_TICK] = [6, 4];

/** Opens a new field, which joins its page once its properties are applied. `traced` is null for a click. */
export async function drawField(
  app: AppWindow,
  { page: { id: pageId }, rotation }: PageFrame,
  kind: FieldKind,
  traced: Rect | null,
  at: Point,
) {
  if (!mayEditFields(app)) return;
  // The name of the new field is to differ from all that are there.
  await readForms(app);
  const page = formPage(app, ({ id }) => id === pageId);
  if (!page) return;
  const least = isBoxKind(kind) ? LEAST_TICK : LEAST_TRACED;
  const isBox = traced && Math.min(traced[2] - traced[0], traced[3] - traced[1]) > least;
  const corner = traced ? pointFromViewFraction(0, 0, traced, rotation) : at;
  const rect = isBox ? traced : clampRect(defaultFieldBox(kind, corner, rotation), page.sheet.size.view);
  const name = suggestName(kind, takenNames(app, kind));
  const group = kind === 'radio' ? radioGroup(app, name) : [];
  const values = group.map(({ exportValue = '' }) => exportValue);
  const field = joining(newField({ kind, name, rect, rotation, values }), group[0]);
  app.set(fieldEditing, { dialog: { pageId, field, isNew: true } });
}

/** A radio button that gets the name of a group joins it, with an answer of its own unless the user has chosen one. */
export function joiningGroup(app: AppWindow, field: FormField, before: FormField): FormField {
  const group = field.kind === 'radio' && field.name !== before.name ? radioGroup(app, field.name) : [];
  if (group.length === 0) return field;
  const chosen = Object.entries(field).filter(([key, value]) => value !== before[key as keyof FormField]);
  const exportValue = freeValue(
    before.exportValue ?? '',
    group.map(({ exportValue = '' }) => exportValue),
    numberedChoice,
  );
  return { ...joining(before, group[0]), exportValue, ...Object.fromEntries(chosen) };
}
