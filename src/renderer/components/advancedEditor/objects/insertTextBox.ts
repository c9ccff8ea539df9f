import { extraId } from '../../../../core/advancedEditor/additions/advancedExtras';
import { pageInView } from '../../../state/advancedEditor/editorView';
import type { AppWindow } from '../../../window/appWindow';
import { focusText } from '../../kit/typedBox/takeFocus';
import { addBox } from './changeBoxes';
import { placeForText } from './placeFor';
import { openBox } from './typeBox';

const SIZE = { width: 200, height: 18 };

/** An empty one, in which the user types at once. */
export function insertTextBox(app: AppWindow) {
  const page = pageInView(app);
  if (!page) return;
  const id = extraId('text');
  addBox(app, {
    id,
    kind: 'text',
    page: page.id,
    ...placeForText(app, page.id, SIZE),
    ...SIZE,
    text: '',
    size: 12,
    bold: false,
    italic: false,
  });
  openBox(app, id);
  // Once its field is there: it doesn't take the focus from the ribbon.
  setTimeout(focusText);
}
