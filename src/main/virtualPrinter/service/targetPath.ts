import { stat } from 'node:fs/promises';
import { isAbsolute } from 'node:path';
import { printFileName } from '../../../core/printProfiles/printNames';
import type { PrintProfile } from '../../../core/printProfiles/printProfile';
import { inTime } from '../../files/inTime';
import { haveFolder } from '../../folders/haveFolder';
import { targetIn } from '../../folders/targetIn';
import { t } from '../../i18n';
import { writeErrorMessage } from '../../saving/documentWrite';
import { codedError, writeError } from '../../saving/writeError';
import { documentsFolder } from '../../shell/dialogs/places';
import type { Dialogs, ShellWindow } from '../../shell/shell';

interface Asking {
  dialogs: Pick<Dialogs, 'saveFile'>;
  /** Above which the user is asked. */
  window: ShellWindow | null;
}

/**
 * Where the PDF of a print goes. The user has chosen it, and to replace what is there; or the profile saves without
 * asking, and another file may have the name. Null when the user chooses none; fails with a sentence for him.
 */
export async function targetPath(
  { name: profile, output }: PrintProfile,
  name: string,
  { dialogs, window }: Asking,
): Promise<string | null> {
  const fileName = printFileName(output.fileName, { name, profile, date: new Date() });
  const folder = output.folder || (await documentsFolder());
  const path = targetIn(folder, fileName);
  if (output.autoSave) {
    await makeFolder(folder).catch(cause => {
      throw new Error(writeErrorMessage(writeError(cause, path, { stage: 'folder' }), path), { cause });
    });
    return path;
  }
  // The dialog would wait for it, too.
  const isThere = await inTime(stat(folder)).then(
    () => true,
    ({ code }) => code !== 'ETIMEDOUT',
  );
  return dialogs.saveFile(window, {
    title: t('Enregistrer le PDF'),
    proposed: isThere ? path : targetIn(await documentsFolder(), fileName),
    filters: [{ name: t('Documents PDF'), extensions: ['pdf'] }],
  });
}

async function makeFolder(folder: string) {
  // A path of another system would name a folder beside the program.
  if (!isAbsolute(folder)) throw codedError('ENOENT', folder);
  await inTime(haveFolder(folder));
}
