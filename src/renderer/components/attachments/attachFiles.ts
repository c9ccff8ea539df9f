/*
 * Brings files into the document as attachments, whether picked, dropped or handed over with their
 * bytes. All ways meet in `attachFiles`, which checks permission, size and the user's consent
 * before it changes the list in one call. `newAttachment` and `withoutTooLarge` do the single
 * steps and can be used alone.
 */
import { mimeOf } from '../../../core/attachments/mimeOf';
import type { Attachment } from '../../../core/document/attachment';
import { t } from '../../i18n';
import { changeAttachments } from '../../state/attachments/attachments';
import { binaries } from '../../state/comments/comments';
import { panelState } from '../../state/frame/panels';
import { setStatus } from '../../state/frame/status';
import { lookAgain } from '../../state/redaction/redactionTraces';
import type { AppWindow } from '../../window/appWindow';
import { pick } from '../../window/pick';
import { takesSaved } from '../files/incoming/takesSaved';
import { LARGEST_FILE, tellTooLarge } from '../files/incoming/tooLarge';
import { unlockAttachments } from '../files/passwords/unlockAttachments';
import { mayAttach } from './mayAttach';

export interface GivenFile {
  name: string;
  bytes: Uint8Array;
  location?: string | undefined;
}

/**
 * Each call gives a new id, so files with the same name stay apart. The bytes go to `binaries`,
 * and the entry holds what that returns.
 */
export const newAttachment = ({ name, bytes }: GivenFile): Attachment => {
  const facts = { name, size: bytes.length, mimeType: mimeOf(name) };
  return { ...facts, id: crypto.randomUUID(), content: binaries.keep(bytes) };
};

/** The status bar names the first one that is too large. */
export function withoutTooLarge<File extends GivenFile>(app: AppWindow, files: readonly File[]) {
  // A file of exactly `LARGEST_FILE` bytes still passes.
  const refused = files.find(({ bytes }) => bytes.length > LARGEST_FILE);
  if (refused) tellTooLarge(app, refused.name, refused.bytes.length);
  return files.filter(({ bytes }) => bytes.length <= LARGEST_FILE);
}

/**
 * The files become attachments of the document, in one step of undo. One takes the place of the attachment that has its
 * name; where several have it, nobody knows which was meant, and all stay.
 */
export async function attachFiles(app: AppWindow, files: readonly GivenFile[]) {
  if (!mayAttach(app)) return;
  const added = withoutTooLarge(app, files).map(newAttachment);
  // The checks run one after the other, and each can end the matter before the list has been
  // touched.
  if (added.length === 0 || !(await takesSaved(app, files)) || !(await unlockAttachments(app))) return;

  const names = new Set(added.map(({ name }) => name));
  await changeAttachments(app, list => {
    // Only attachments outside folders are replaced. With one `a.pdf` at the top and one in a
    // folder, a new `a.pdf` replaces the top one; with two at the top, both stay and the new one
    // is the third.
    const isReplaced = ({ name, folder }: Attachment) =>
      names.has(name) && !folder && list.filter(other => other.name === name && !other.folder).length === 1;
    return [...list.filter(file => !isReplaced(file)), ...added];
  });
  lookAgain(app);
  app.set(panelState, { open: 'attachments' });
  // Stays silent if a file was left out, so that the message about its size is not overwritten.
  if (added.length === files.length)
    setStatus(app, t('{length} fichier(s) joint(s) : pensez à enregistrer le document.', { length: added.length }));
}

export const pickAnyFiles = (app: AppWindow, title: string) =>
  pick(app).files(title, [{ name: t('Tous les fichiers'), extensions: ['*'] }], true);

/**
 * An empty choice changes nothing.
 */
export async function attachFile(app: AppWindow) {
  const files = await pickAnyFiles(app, t('Fichiers à joindre au document'));
  if (files.length) await attachFiles(app, files);
}

/** Files of any type, from the desktop. */
export const attachDropped = (app: AppWindow, dropped: readonly File[]) =>
  app.run(t('pièces jointes'), async app => attachFiles(app, await app.platform.readDropped(dropped)));
