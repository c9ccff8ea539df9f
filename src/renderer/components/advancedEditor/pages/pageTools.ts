/*
 * Ties the editor's page commands to their actions: three insert a page, one breaks a column, and
 * two only name the dialog that editorUi should open.
 */
import { editorUi } from '../../../state/advancedEditor/editorUi';
import type { EditorTools } from '../tools';
import { insertColumnBreak } from './columnBreak';
import { insertPage } from './insertPage';

/** What adds pages, and sets their paper, headers and footers. */
export const pageTools: EditorTools = {
  pageBreak: app => insertPage(app, 'break'),
  blankPage: app => insertPage(app, 'blank'),
  sectionBreak: app => insertPage(app, 'section'),
  columnBreak: insertColumnBreak,
  headerFooter: app => app.set(editorUi, { dialog: 'headerFooter' }),
  paper: app => app.set(editorUi, { dialog: 'paper' }),
};
