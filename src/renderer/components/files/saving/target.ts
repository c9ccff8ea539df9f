import type { FileFilter } from '../../../../bridge/files';
import { sameBytes } from '../../../../core/pdf/strings';
import type { FileVersion } from '../../../../core/saving/fileVersion';
import { SaveFailure } from '../../../../core/saving/saveFailure';
import { baseName, documentState } from '../../../state/document/document';
import type { AppWindow } from '../../../window/appWindow';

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

export type Choose = () => Promise<Target | undefined>;

/** The dialog adds the extension itself, before it asks whether a file of that name may be replaced. */
export async function chooseTarget(
  app: AppWindow,
  name = `${app.get(baseName)}.pdf`,
  filters?: readonly FileFilter[],
): Promise<Target | undefined> {
  const location = await app.platform.chooseSavePath(name, filters && [...filters]);
  if (location === null) return undefined;
  // A folder that can't be reached is the write's to report.
  const expected = await app.platform.fileVersion(location).catch(() => undefined);
  const own = ownFile(app);
  // Who replaces his own file has agreed to replace what he has read.
  return own?.location === location && expected?.size !== null ? own : { location, expected };
}

/**
 * Writes, and asks when another file than the expected one is in the way: `write` is then called for the place that the
 * user names. Answers whether it was written. With `adds`, what others have saved stays in the file.
 */
export async function writeTo(
  app: AppWindow,
  target: Target,
  write: (target: Target) => Promise<void>,
  choose: Choose = () => chooseTarget(app),
  { adds = false } = {},
) {
  for (let next: Target | undefined = target; next; ) {
    try {
      await write(next);
      return true;
    } catch (error) {
      next = await settle(app, error, choose, adds);
    }
  }
  return false;
}

/** Where to write instead, when only the file that is there was in the way. Nothing when the user leaves it at that. */
async function settle(app: AppWindow, error: unknown, choose: Choose, adds: boolean): Promise<Target | undefined> {
  if (!(error instanceof SaveFailure && error.found)) throw error;
  const { location, found: expected } = error;
  const read = await alikeFile(app, error).catch(() => undefined);
  if (read) return { location, expected: read.version };
  const { askAboutConflict } = await import('./askAboutConflict');
  return askForPlace(() => askAboutConflict(error, adds), { location, expected }, choose);
}

/** Who names no other place after all has the question back, and with it what he was about to save. */
export async function askForPlace(ask: () => Promise<'here' | 'saveAs' | null>, here: Target, choose: Choose) {
  for (;;) {
    const answer = await ask();
    if (answer !== 'saveAs') return answer === 'here' ? here : undefined;
    const other = await choose();
    if (other) return other;
  }
}

/**
 * Some programs give a file new dates and leave its content: this finds that out. Nothing for one that this tab has not
 * read as it is.
 */
async function alikeFile(app: AppWindow, { location, found }: Pick<SaveFailure, 'location' | 'found'>) {
  const alike = app.doc.sources().filter(({ bytes }) => bytes.length === found?.size);
  const file = alike.length ? await app.platform.readFile(location) : undefined;
  return alike.some(({ bytes }) => file && sameBytes(bytes, file.bytes)) ? file : undefined;
}
