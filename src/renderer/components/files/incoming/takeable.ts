import { findWord } from '../../../../core/pdf/strings';
import { t } from '../../../i18n';
import { createPauses } from '../../../pdf/drawing/inTurn';
import type { DocumentFile } from '../../../pdf/opening/source';
import type { AppWindow } from '../../../window/appWindow';

const ENCRYPTION_KEY = '/Encrypt';
/** A few milliseconds at a time. */
const PIECE = 1 << 18;

/**
 * The file with the passwords that it takes to put its pages into a document, or into a new one: the one that opens it,
 * and the one that lifts what its author forbids. Null when the user gives none: then he has been told which file stays
 * out, and why. A file that needs none is given back as it is, also one that can't be read: who opens it will say so.
 * Who has cancelled meanwhile is not asked any more.
 */
export async function takeable(app: AppWindow, file: DocumentFile, signal?: AbortSignal): Promise<DocumentFile | null> {
  if (!(await mayBeEncrypted(file.bytes))) return file;
  const { unlockFile } = await import('../passwords/unlockFile');
  return unlockFile(app, file, signal);
}

/** Unlocks a file that is only read: nothing that its author forbids is done with it. */
export async function readable(app: AppWindow, file: DocumentFile): Promise<DocumentFile | null> {
  if (!(await mayBeEncrypted(file.bytes))) return file;
  const { openFile } = await import('../passwords/unlockFile');
  return openFile(app, file);
}

/** Unlocks files one after the other; without those for which the user has no password. */
export async function takeableFiles(app: AppWindow, files: readonly DocumentFile[]) {
  const taken: DocumentFile[] = [];
  for (const file of files) taken.push(...[await takeable(app, file)].filter(found => found !== null));
  return taken;
}

/** What is to be known of a document that anybody opens, once it has pages of these files. Empty when none was locked. */
export const noLongerLocked = (files: readonly Pick<DocumentFile, 'password'>[]) =>
  files.some(({ password }) => password)
    ? t('Des pages viennent d’un fichier protégé, mais ce document ne l’est pas (Protection › Mot de passe).')
    : '';

/** Wherever the trailer is, it stands there in plain letters. */
export async function mayBeEncrypted(bytes: Uint8Array) {
  const pause = createPauses();
  for (let at = 0; at < bytes.length; at += PIECE) {
    if (findWord(bytes.subarray(at, at + PIECE + ENCRYPTION_KEY.length), ENCRYPTION_KEY) >= 0) return true;
    await pause();
  }
  return false;
}
