import type { EditorDialogViews } from '../dialogs';
import { SymbolDialog } from './SymbolDialog';
import { WebLinkDialog } from './WebLinkDialog';

/** By the names that `editorUi.dialog` takes. */
export const objectDialogs: EditorDialogViews = { symbol: SymbolDialog, link: WebLinkDialog };
