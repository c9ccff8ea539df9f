import type { EditorDialogViews } from '../dialogs';
import { ReplaceDialog } from './ReplaceDialog';

/** By the names that `editorUi.dialog` takes. */
export const changesDialogs: EditorDialogViews = { replace: ReplaceDialog };
