import type { EditorDialogViews } from '../dialogs';

/** By the names that `editorUi.dialog` takes. */
export const tableDialogs: EditorDialogViews = {};
