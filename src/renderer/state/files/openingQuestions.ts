import type { DialogId } from '../../dialogs';
import type { AppWindow } from '../../window/appWindow';
import { derive } from '../../window/slices';
import { rightsDialog } from '../document/protection';
import { scanPrompt } from '../ocr/scanPrompt';
import { passwordState } from './passwordPrompt';

/** What opening a document asks by itself: each dialog, and what it waits for. */
const QUESTIONS: { [id in DialogId]?: (app: AppWindow) => unknown } = {
  rights: app => app.get(rightsDialog).source,
  scannedDocument: app => app.get(scanPrompt).open,
  password: app => app.get(passwordState).prompt,
};

export const isOpeningQuestion = (id: DialogId) => id in QUESTIONS;

export const asksOnOpening = derive(
  app => Object.values(QUESTIONS).map(ask => ask(app)),
  (...questions) => questions.some(Boolean),
);
