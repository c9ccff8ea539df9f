import { event, message, number, request } from './member';

export interface UpdateCheck {
  /** The version that runs. */
  current: string;
  latest: string | null;
  /** False when a newer version is there. */
  upToDate: boolean | null;
  /** Of the installer. */
  url: string | null;
  /** Markdown; comes from outside. */
  notes: string;
  /** ISO 8601. */
  date: string | null;
}

export const updateMembers = {
  checkUpdates: request().answers<UpdateCheck>(),
  /** Receives and checks the installer of the latest version. */
  downloadUpdate: request().answers<{ version: string }>(),
  cancelUpdate: message(),
  /** received, total: bytes; no total where the server doesn't tell */
  onUpdateProgress: event(number, number),
  /** The windows close as at the end of the program, then the update is installed and the program comes back. */
  restartToUpdate: request().answers<void>(),
};
