import { editorUi } from '../../../state/advancedEditor/editorUi';
import type { EditorTools } from '../tools';
import { chooseImage } from './insertPicture';
import { insertTextBox } from './insertTextBox';

/** What puts objects, links and symbols on a page. */
export const objectTools: EditorTools = {
  textBox: insertTextBox,
  image: chooseImage,
  symbol: app => app.set(editorUi, { dialog: 'symbol' }),
  link: app => app.set(editorUi, { dialog: 'link' }),
};
