import { SaveFailure } from '../../../../core/saving/saveFailure';
import { samePath } from '../../../../shared/recentFolders';
import { describeLoadError } from '../../../pdf/opening/describeLoadError';
import { savingUi } from '../../../state/files/saving';
import type { AppWindow } from '../../../window/appWindow';
import { askAboutFailure } from './SaveErrorDialog';
import { askForPlace, type Choose, ownFile, type Target, writeTo } from './target';

/**
 * Writes what is made already. Whatever prevents that, the user may try again or name another place, and nothing is made
 * twice. Answers where it is; null when he leaves it at the file that is in the way.
 */
export async function writeMade(app: AppWindow, bytes: Uint8Array, aimedAt: Target, choose: Choose) {
  let target: Target | undefined = aimedAt;
  let location = '';
  async function write(at: Target) {
    target = at;
    location = at.location;
    refuseOwnFile(app, location);
    await app.platform.saveTo(location, bytes, at.expected);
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

/** The other pages of the document would be on no disk any more. */
export function refuseOwnFile(app: AppWindow, path: string) {
  if (samePath(path, ownFile(app)?.location ?? ''))
    throw new SaveFailure({ ok: false, cause: 'inThisTab', code: '', path });
}
