import { fieldEditing, mayEditFields } from '../../../state/forms/fieldEditing';
import { selectPlaced } from '../../../state/selection';
import { chooseTool } from '../../../state/tools';
import { showRect } from '../../../state/viewer/showRect';
import type { AppWindow } from '../../../window/appWindow';
import type { ListedField } from './listedFields';

/** Selects it to be changed, and goes there unless one sees it. */
export function showField(app: AppWindow, { page, index, field }: ListedField) {
  chooseTool(app, 'fieldEdit');
  selectPlaced(app, 'fields', page.id, [field.id]);
  showRect(app, index, field.rect);
}

export function openField(app: AppWindow, listed: ListedField) {
  if (!mayEditFields(app)) return;
  showField(app, listed);
  app.set(fieldEditing, { dialog: { pageId: listed.page.id, field: listed.field } });
}
