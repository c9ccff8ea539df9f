import { type ComponentType, useEffect } from 'react';
import { editorUi } from '../../state/advancedEditor/editorUi';
import { useAppWindow, useSlice } from '../../window/hooks';
import { focusedElement } from '../kit/focus';
import { focusText } from '../kit/typedBox/takeFocus';
import { changesDialogs } from './changes/changesDialogs';
import { formatDialogs } from './formats/formatDialogs';
import { letterDialogs } from './letters/letterDialogs';
import { objectDialogs } from './objects/objectDialogs';
import { pageDialogs } from './pages/pageDialogs';
import { tableDialogs } from './tables/tableDialogs';

export interface EditorDialogProps {
  onClose(): void;
}

export type EditorDialogViews = Readonly<Record<string, ComponentType<EditorDialogProps>>>;

const VIEWS: EditorDialogViews = {
  ...letterDialogs,
  ...formatDialogs,
  ...objectDialogs,
  ...tableDialogs,
  ...pageDialogs,
  ...changesDialogs,
};

/** One at a time. The paragraph that is being typed keeps its selection meanwhile. */
export function EditorDialogs() {
  const app = useAppWindow();
  const Shown = VIEWS[useSlice(editorUi, ({ dialog }) => dialog ?? '')];
  // One goes on typing after a dialog, also where the ribbon had the focus before.
  useEffect(() => {
    if (!Shown && !focusedElement()) focusText();
  }, [Shown]);
  return Shown && <Shown onClose={() => app.set(editorUi, { dialog: null })} />;
}
