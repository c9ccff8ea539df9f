import { type Rect, transformRect } from '../../../../core/document/geometry';
import { displaySize, displayTransform } from '../../../../core/document/pageSize';
import { sizeIn } from '../../../pdf/opening/source';
import { sourceLookup } from '../../../state/document/document';
import { fieldEditing, mayEditFields } from '../../../state/forms/fieldEditing';
import { selectPlaced } from '../../../state/selection';
import { chooseTool } from '../../../state/tools';
import { displayPages, viewArea, viewer } from '../../../state/viewer/viewer';
import type { AppWindow } from '../../../window/appWindow';
import type { ListedField } from './listedFields';

/** All of it, in the main view. */
function isSeen(app: AppWindow, index: number, rect: Rect) {
  const { area } = app.get(viewArea);
  const seen = area && [area, ...area.others].find(seen => seen.index === index)?.area;
  const page = app.get(displayPages)[index];
  const size = page && sizeIn(app.get(sourceLookup)(page.sourceId), page);
  if (!seen || !size) return false;
  const { width, height } = displaySize(size, page.rotation);
  const [left, top, right, bottom] = transformRect(displayTransform(size, page.rotation, 1), rect);
  return left >= seen[0] * width && top >= seen[1] * height && right <= seen[2] * width && bottom <= seen[3] * height;
}

/** Selects it to be changed, and goes there unless one sees it. */
export function showField(app: AppWindow, { page, index, field }: ListedField) {
  chooseTool(app, 'fieldEdit');
  selectPlaced(app, 'fields', page.id, [field.id]);
  if (!isSeen(app, index, field.rect)) viewer(app)?.scrollToRect(index, field.rect);
}

export function openField(app: AppWindow, listed: ListedField) {
  if (!mayEditFields(app)) return;
  showField(app, listed);
  app.set(fieldEditing, { dialog: { pageId: listed.page.id, field: listed.field } });
}
