import { isForPeople } from '../../../../core/protection/people/isForPeople';
import type { DocumentSource } from '../../../pdf/opening/source';
import { documentState } from '../../../state/document/document';
import type { AppWindow } from '../../../window/appWindow';
import { showPrompt } from '../../kit/prompts';
import { PasswordDialog } from './PasswordDialog';

const askForPassword = ({ name }: DocumentSource, retry: boolean) =>
  showPrompt<string | null>(done => (
    <PasswordDialog forAttachments fileName={name} retry={retry} onSubmit={done} onCancel={() => done(null)} />
  ));

const askForCertificate = async (app: AppWindow, source: DocumentSource) =>
  (await import('./unlockFile')).askForCertificate(app, source);

/** A file whose attachments alone are encrypted opens without their password. False when the user does not give it. */
export async function unlockAttachments(app: AppWindow) {
  for (const source of app.get(documentState).sources) {
    for (let retry = false; source.attachmentsLocked; retry = true) {
      const password = await (isForPeople(source.encryption)
        ? askForCertificate(app, source)
        : askForPassword(source, retry));
      if (password === null) return false;
      const { openAttachmentsWith } = await import('../../../pdf/opening/readSource');
      await openAttachmentsWith(source, password);
    }
  }
  return true;
}

/** Sheets have no attachments: their password is only needed to write the author's restrictions again. */
export const unlockForSheets = async (app: AppWindow) =>
  !app.get(documentState).sources.some(({ attachmentsLocked, rights }) => attachmentsLocked && rights) ||
  unlockAttachments(app);
