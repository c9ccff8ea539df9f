import type { Dialogs } from '../shell';
import { createDialogWindows, type Desk } from './dialogWindows';
import { createFileDialogs } from './fileDialogs';
import { createMessageBoxes } from './messageBoxes';

/** The system dialogs, drawn by pages of our own: the same on every system, and above a page that hangs. */
export function createDialogs(desk: Desk): Dialogs {
  const openDialog = createDialogWindows(desk);
  const message = createMessageBoxes(desk, openDialog);
  return { message, ...createFileDialogs(desk, openDialog, message) };
}
