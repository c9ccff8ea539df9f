import { askConfirm, type Confirmation } from '../components/kit/dialogs/prompts';
import { isModal } from '../components/kit/keys/focus';
import { core } from './core';

let isAsking = false;

/** Closes the window, by Escape or by its close button; after the question where something would be lost. */
export async function leave(wouldLose: boolean, question: Omit<Confirmation, 'loses'>) {
  if (isAsking) return;
  isAsking = true;
  // What is chosen in an open dialog counts too.
  const mayClose = !(wouldLose || isModal()) || (await askConfirm({ ...question, loses: true }));
  isAsking = false;
  if (mayClose) core.closePrintWindow();
}
