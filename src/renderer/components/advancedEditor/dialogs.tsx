import type { ComponentType } from 'react';
import { editorUi } from '../../state/advancedEditor/editorUi';
import { useAppWindow, useSlice } from '../../window/hooks';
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
  return Shown && <Shown onClose={() => app.set(editorUi, { dialog: null })} />;
}
