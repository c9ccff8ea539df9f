/*
 * Keeps asking for a password or a certificate until the attachments of one source are unlocked or
 * the user gives up. The source itself carries the state: openAttachmentsWith works on it, and the
 * loop reads attachmentsLocked again.
 */
import { isForPeople } from '../../../../core/pdf/encryption/isForPeople';
import { openAttachmentsWith } from '../../../pdf/opening/readSource';
import type { DocumentSource } from '../../../pdf/opening/source';
import type { AppWindow } from '../../../window/appWindow';
import { showPrompt } from '../../kit/dialogs/prompts';
import { PasswordDialog } from './PasswordDialog';
import { askForCertificate } from './unlockFile';

const askForPassword = ({ name }: DocumentSource, retry: boolean) =>
  showPrompt<string | null>(done => (
    <PasswordDialog forAttachments fileName={name} retry={retry} onSubmit={done} onCancel={() => done(null)} />
  ));

/** Until they are open. False when the user gives up. */
export async function askForAttachments(app: AppWindow, source: DocumentSource) {
  // Not entered if nothing is locked. The first prompt has retry false; each later one follows an
  // attempt that left the attachments locked, and says that the password was wrong.
  for (let retry = false; source.attachmentsLocked; retry = true) {
    const password = await (isForPeople(source.encryption)
      ? askForCertificate(app, source)
      : askForPassword(source, retry));
    // Compared with null, as an empty password is still an answer to try.
    if (password === null) return false;
    await openAttachmentsWith(source, password);
  }
  return true;
}
