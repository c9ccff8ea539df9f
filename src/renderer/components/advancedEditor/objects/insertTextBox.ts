import { extraId } from '../../../../core/advancedEditor/additions/advancedExtras';
import { nextPlace } from '../../../../core/advancedEditor/additions/placeBox';
import { anchorPage } from '../../../state/advancedEditor/editorUi';
import type { AppWindow } from '../../../window/appWindow';
import { focusText } from '../../kit/typedBox/takeFocus';
import { addBox, boxesOn } from './changeBoxes';
import { openBox } from './typeBox';

/** An empty one, in which the user types at once. */
export function insertTextBox(app: AppWindow) {
  const page = app.get(anchorPage);
  if (!page) return;
  const id = extraId('text');
  addBox(app, {
    id,
    kind: 'text',
    page: page.id,
    ...nextPlace(boxesOn(app, page.id).length),
    width: 200,
    height: 18,
    text: '',
    size: 12,
    bold: false,
    italic: false,
  });
  openBox(app, id);
  // Once its field is there: it doesn't take the focus from the ribbon.
  setTimeout(focusText);
}
