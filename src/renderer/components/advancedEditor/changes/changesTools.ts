import { editorUi } from '../../../state/advancedEditor/editorUi';
import type { EditorTools } from '../tools';

/** What follows changes, and replaces texts. */
export const changesTools: EditorTools = {
  replace: app => app.set(editorUi, { dialog: 'replace' }),
};
