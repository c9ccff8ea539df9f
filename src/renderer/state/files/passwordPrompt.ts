import { isCertificateError, isPasswordError } from '../../pdf/opening/describeLoadError';
import type { DocumentFile } from '../../pdf/opening/source';
import type { AppWindow } from '../../window/appWindow';
import { defineSlice } from '../../window/slices';

interface PasswordPrompt {
  files: readonly DocumentFile[];
  /** Of the file that needs a password. */
  index: number;
  /** The question takes a certificate, and then `keyAsPassword`. */
  byCertificate: boolean;
  /** The one given was wrong. */
  retry: boolean;
  /** The flow that starts again with it. */
  action(files: readonly DocumentFile[]): unknown;
  cancelled?(): void;
}

export const passwordState = defineSlice({ prompt: null as PasswordPrompt | null });

/**
 * Takes a failure that a password can mend: one that says with `fileIndex` which of the files needs it. The caller
 * then stops; any other failure it throws on.
 */
export function askPassword(
  app: AppWindow,
  error: unknown,
  files: readonly DocumentFile[],
  action: PasswordPrompt['action'],
  cancelled?: PasswordPrompt['cancelled'],
): boolean {
  if (!isPasswordError(error) || !('fileIndex' in error) || typeof error.fileIndex !== 'number') return false;
  const index = error.fileIndex;
  const byCertificate = isCertificateError(error);
  const retry = files[index]?.password !== undefined;
  app.set(passwordState, { prompt: { files, index, byCertificate, retry, action, cancelled } });
  return true;
}

/** Null when the user gives up. The passwords given for other files of the list stay in it. */
export function answerPassword(app: AppWindow, password: string | null) {
  const { prompt } = app.get(passwordState);
  app.set(passwordState, { prompt: null });
  if (password === null) prompt?.cancelled?.();
  if (!prompt || password === null) return;
  prompt.action(prompt.files.map((file, index) => (index === prompt.index ? { ...file, password } : file)));
}
