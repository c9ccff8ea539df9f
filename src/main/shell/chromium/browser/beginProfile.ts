import { cpSync, existsSync, renameSync } from 'node:fs';
import { describeError } from '../../../../shared/describeError';
import { note } from '../../../journal/journal';

/**
 * A new profile of the browser begins as a copy of one in which the app is installed: the browser would take longer over
 * that than over its whole start. Where there is none to copy, it installs the app all the same.
 */
export function beginProfile(profile: string, prepared: string) {
  // On Windows the browser, as it installs the app, also writes to the menus and the registry of this very computer.
  if (process.platform === 'win32' || existsSync(profile) || !existsSync(prepared)) return;
  const copy = `${profile}.new`;
  try {
    cpSync(prepared, copy, { recursive: true });
    renameSync(copy, profile);
  } catch (error) {
    note('AVERT', 'navigateur', describeError(error).message);
  }
}
