import type { EditorDialogViews } from '../dialogs';
import { BorderDialog } from './BorderDialog';
import { ParagraphDialog } from './ParagraphDialog';
import { StyleDialog } from './StyleDialog';

/** By the names that `editorUi.dialog` takes. */
export const formatDialogs: EditorDialogViews = {
  paragraph: ParagraphDialog,
  border: BorderDialog,
  style: StyleDialog,
};
