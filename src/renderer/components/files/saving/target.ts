import { sameBytes } from '../../../../core/pdf/strings';
import type { FileVersion } from '../../../../core/saving/fileVersion';
import { SaveFailure } from '../../../../core/saving/saveFailure';
import { baseName, documentState } from '../../../state/document/document';
import type { AppWindow } from '../../../window/appWindow';
import { askAboutConflict } from './askAboutConflict';

/** Where a document is to be written. */
export interface Target {
  location: string;
  /** All that may be replaced there without a question. */
  expected?: FileVersion | undefined;
}

export function ownFile(app: AppWindow): Target | undefined {
  const { location, version: expected } = app.get(documentState).file ?? {};
  return location === undefined ? undefined : { location, expected };
}

/** Whether others have written the document's file since it was read. */
export async function isOutdated(app: AppWindow) {
  const { location, expected } = ownFile(app) ?? {};
  if (location === undefined || !expected || !(await app.platform.hasChanged(location, expected))) return false;
  return !(await alikeFile(app, { location, found: await app.platform.fileVersion(location) }));
}

/** The dialog adds the extension itself, before it asks whether a file of that name may be replaced. */
export async function chooseTarget(app: AppWindow, name = `${app.get(baseName)}.pdf`): Promise<Target | undefined> {
  const location = await app.platform.chooseSavePath(name);
  if (location === null) return undefined;
  // A folder that can't be reached is the write's to report.
  const expected = await app.platform.fileVersion(location).catch(() => undefined);
  const own = ownFile(app);
  // Who replaces his own file has agreed to replace what he has read.
  return own?.location === location && expected?.size !== null ? own : { location, expected };
}

/**
 * Writes, and asks when another file than the expected one is in the way: `write` is then called for the place that the
 * user names. Answers whether it was written.
 */
export async function writeTo(app: AppWindow, target: Target, write: (target: Target) => Promise<void>) {
  for (let next: Target | undefined = target; next; ) {
    try {
      await write(next);
      return true;
    } catch (error) {
      next = await settle(app, error);
    }
  }
  return false;
}

/** Where to write instead, when only the file that is there was in the way. Nothing when the user leaves it at that. */
async function settle(app: AppWindow, error: unknown): Promise<Target | undefined> {
  if (!(error instanceof SaveFailure && error.found)) throw error;
  const read = await alikeFile(app, error).catch(() => undefined);
  if (read) return { location: error.location, expected: read.version };
  const answer = await askAboutConflict(error);
  if (answer === 'saveAs') return chooseTarget(app);
  return answer === 'here' ? { location: error.location, expected: error.found } : undefined;
}

/** Some programs give a file new dates and leave its content: nothing for one that this tab has not read as it is. */
async function alikeFile(app: AppWindow, { location, found }: Pick<SaveFailure, 'location' | 'found'>) {
  const alike = app.doc.sources().filter(({ bytes }) => bytes.length === found?.size);
  const file = alike.length ? await app.platform.readFile(location) : undefined;
  return alike.some(({ bytes }) => file && sameBytes(bytes, file.bytes)) ? file : undefined;
}
