import { type ComponentType, useEffect } from 'react';
import { type EditorDialog, editorUi } from '../../state/advancedEditor/editorUi';
import { useAppWindow, useSlice } from '../../window/hooks';
import { focusedElement } from '../kit/keys/focus';
import { focusText } from '../kit/typedBox/takeFocus';
import { ReplaceDialog } from './changes/ReplaceDialog';
import { BorderDialog } from './formats/BorderDialog';
import { ParagraphDialog } from './formats/ParagraphDialog';
import { StyleDialog } from './formats/StyleDialog';
import { SymbolDialog } from './objects/SymbolDialog';
import { WebLinkDialog } from './objects/WebLinkDialog';
import { BandsDialog } from './pages/BandsDialog';
import { PaperDialog } from './pages/PaperDialog';
import { TableDialog } from './tables/TableDialog';

export interface EditorDialogProps {
  onClose(): void;
}

const DIALOGS: Readonly<Record<EditorDialog, ComponentType<EditorDialogProps>>> = {
  paragraph: ParagraphDialog,
  border: BorderDialog,
  style: StyleDialog,
  symbol: SymbolDialog,
  link: WebLinkDialog,
  table: TableDialog,
  headerFooter: BandsDialog,
  paper: PaperDialog,
  replace: ReplaceDialog,
};

/** One dialog at a time. The paragraph that is being typed keeps its selection meanwhile. */
export function EditorDialogs() {
  const app = useAppWindow();
  const Shown = useSlice(editorUi, ({ dialog }) => dialog && DIALOGS[dialog]);
  // The user goes on typing after a dialog, also where the ribbon had the focus before.
  useEffect(() => {
    if (!Shown && !focusedElement()) focusText();
  }, [Shown]);
  return Shown && <Shown onClose={() => app.set(editorUi, { dialog: null })} />;
}
