import { readFile } from 'node:fs/promises';
import { basename, dirname, join, resolve } from 'node:path';
import type { CloudService } from '../../../core/printProfiles/printProfile';
import { inTime } from '../../files/inTime';
import { fillFreeName } from '../../folders/freeNames';
import { haveFolder } from '../../folders/haveFolder';
import { safeRelativePath } from '../../folders/targetIn';
import { t } from '../../i18n';
import { writeDocument, writeErrorMessage } from '../../saving/documentWrite';
import { writeError } from '../../saving/writeError';
import { cloudFolders } from './cloudFolders';

const NAMES: Readonly<Record<CloudService, string>> = { onedrive: 'OneDrive', dropbox: 'Dropbox' };

/**
 * Copies a finished PDF into the folder of a cloud service, under a free name. It never fails: the PDF is there, and the
 * answer tells the user what could not be done.
 */
export async function copyToCloud(
  path: string,
  service: CloudService,
  subfolder: string,
  env = process.env,
): Promise<string[]> {
  const cloud = (await cloudFolders(env))[service];
  const x = NAMES[service];
  if (!cloud) return [t('{x} introuvable sur ce poste : copie non faite.', { x })];
  const folder = join(cloud, safeSubfolder(subfolder));
  // The user has saved it there.
  if (resolve(dirname(path)) === resolve(folder)) return [];
  const wanted = join(folder, basename(path));
  try {
    await inTime(haveFolder(folder));
    const pdf = await readFile(path);
    await fillFreeName(wanted, free => writeDocument(free, [pdf]));
    return [];
  } catch (error) {
    const reason = writeErrorMessage(writeError(error, wanted, { stage: 'folder' }), wanted);
    return [t('Copie dans {x} non faite : {reason}', { x, reason })];
  }
}

/** Always inside the folder of the service. */
const safeSubfolder = (subfolder: string) => safeRelativePath(subfolder.replace(/[<>:"|?*]/g, '-'));
