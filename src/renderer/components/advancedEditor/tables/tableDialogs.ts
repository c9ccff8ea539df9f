import type { EditorDialogViews } from '../dialogs';
import { TableDialog } from './TableDialog';

/** By the names that `editorUi.dialog` takes. */
export const tableDialogs: EditorDialogViews = { table: TableDialog };
