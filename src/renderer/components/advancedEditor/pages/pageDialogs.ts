import type { EditorDialogViews } from '../dialogs';
import { BandsDialog } from './BandsDialog';
import { PaperDialog } from './PaperDialog';

/** By the names that `editorUi.dialog` takes. */
export const pageDialogs: EditorDialogViews = { headerFooter: BandsDialog, paper: PaperDialog };
