/*
 * Links the commands to the dialog through one piece of window state: the opening commands store a
 * mode, and the dialog is drawn while there is one. The two removing commands change the document
 * without it.
 */
import { type HeaderFooterMode, headerFooterDialog } from '../../../state/decorations/headerFooterDialog';
import type { AppWindow } from '../../../window/appWindow';
import type { Feature } from '../../../window/feature';
import { useSlice } from '../../../window/hooks';
import { lateDialog } from '../../kit/dialogs/lateDialog';
import { removeBates, removeHeaderFooter } from './setHeaderFooter';

const HeaderFooterHost = lateDialog(() => import('./HeaderFooterHost'));

function OpenHeaderFooter() {
  const { mode } = useSlice(headerFooterDialog);
  return mode && <HeaderFooterHost mode={mode} />;
}

/**
 * Takes the mode first and returns the command itself, which gets the window when it runs.
 */
const open = (mode: HeaderFooterMode) => (app: AppWindow) => app.set(headerFooterDialog, { mode });

export const headerFooterFeature: Feature = {
  commands: {
    headerFooter: open('edit'),
    headerFooterAdd: open('add'),
    headerFooterUpdate: open('update'),
    headerFooterRemove: removeHeaderFooter,
    bates: open('bates'),
    batesRemove: removeBates,
  },
  dialogs: { headerFooter: OpenHeaderFooter },
};
