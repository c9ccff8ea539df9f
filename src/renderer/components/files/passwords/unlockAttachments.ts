import { documentState } from '../../../state/document/document';
import type { AppWindow } from '../../../window/appWindow';

/** A file whose attachments alone are encrypted opens without their password. False when the user does not give it. */
export async function unlockAttachments(app: AppWindow) {
  for (const source of app.get(documentState).sources) {
    if (!source.attachmentsLocked) continue;
    const { askForAttachments } = await import('./askForAttachments');
    if (!(await askForAttachments(app, source))) return false;
  }
  return true;
}

/** Sheets have no attachments: their password is only needed to write the author's restrictions again. */
export const unlockForSheets = async (app: AppWindow) =>
  !app.get(documentState).sources.some(({ attachmentsLocked, rights }) => attachmentsLocked && rights) ||
  unlockAttachments(app);
