import type { FileFilter } from '../../../../bridge/files';
import { SaveFailure } from '../../../../core/saving/saveFailure';
import { fileName } from '../../../../shared/fileName';
import { samePath } from '../../../../shared/recentFolders';
import { describeLoadError } from '../../../pdf/opening/describeLoadError';
import { savingUi } from '../../../state/files/saving';
import { tellTraces, tracesIn } from '../../../state/redaction/lookForTraces';
import { isSought } from '../../../state/redaction/redactionTraces';
import type { AppWindow } from '../../../window/appWindow';
import { askAboutFailure } from './askAboutFailure';
import { askForPlace, type Choose, chooseTarget, ownFile, type Target, writeTo } from './target';

/**
 * Writes what is made already. Whatever prevents that, the user may try again or name another place, and nothing is made
 * twice. Answers where it is; null when he leaves it at the file that is in the way.
 */
export async function writeMade(
  app: AppWindow,
  bytes: Uint8Array,
  aimedAt: Target,
  choose: Choose,
  saveTo = app.platform.saveTo,
) {
  let target: Target | undefined = aimedAt;
  let location = '';
  async function write(at: Target) {
    target = at;
    location = at.location;
    if (isOwnFile(app, location)) throw ownFileRefusal(location);
    await saveTo(location, bytes, at.expected);
  }
  app.set(savingUi, { savingDocument: true });
  try {
    for (;;) {
      try {
        return (await writeTo(app, target, write, choose)) ? location : null;
      } catch (error) {
        const failure = error instanceof SaveFailure ? error : { message: describeLoadError(error) };
        // Trying that again is no use.
        const isOwn = error instanceof SaveFailure && error.reason === 'inThisTab';
        const ask = () => askAboutFailure(failure, isOwn ? ['saveAs'] : ['here', 'saveAs']);
        target = await askForPlace(ask, target, choose);
        if (!target) throw error;
      }
    }
  } finally {
    app.set(savingUi, { savingDocument: false });
  }
}

/**
 * Asks where, and writes a file of any other type there. Answers its path; null when the user names none. Where it still
 * tells what was redacted, he sees that.
 */
export async function saveMade(app: AppWindow, bytes: Uint8Array, name: string, filter: FileFilter) {
  const choose = () => chooseTarget(app, name, [filter]);
  const target = await choose();
  const location = target ? await writeMade(app, bytes, target, choose, app.platform.saveFileTo) : null;
  if (location && isSought(app, [])) {
    const copy = { name: fileName(location), bytes, removedTexts: [] };
    void tellTraces(app, { ...copy, isWhole: false }, tracesIn(app, copy));
  }
  return location;
}

/** A copy never takes the place of the open document: who names its file is asked for another. */
export async function besideOwnFile(app: AppWindow, chosen: Target | undefined, choose: Choose) {
  let target = chosen;
  while (target && isOwnFile(app, target.location)) {
    const refusal = ownFileRefusal(target.location);
    target = await askForPlace(() => askAboutFailure(refusal, ['saveAs']), target, choose);
  }
  return target;
}

/** Such a file would replace the document's own: its other pages would be on no disk any more. */
const isOwnFile = (app: AppWindow, path: string) => samePath(path, ownFile(app)?.location ?? '');

const ownFileRefusal = (path: string) => new SaveFailure({ ok: false, cause: 'inThisTab', code: '', path });
