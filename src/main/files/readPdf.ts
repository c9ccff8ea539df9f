import { readFile } from 'node:fs/promises';
import { dirname } from 'node:path';
import type { ReadFile } from '../../bridge/files';
import { fileName } from '../../shared/fileName';
import { formatDuration, formatSize } from '../../shared/quantities';
import { t } from '../i18n';
import { note } from '../journal/journal';
import { systemFiles } from '../saving/fileOps';
import { checksumOf, isFresh, LONGEST_LOOK, versionOf } from '../saving/fileVersion';
import { codeOf } from '../saving/writeError';
import { statHere } from './fileFacts';
import { inTime } from './inTime';
import { checkPageRead } from './pageAccess';

/** Reads any file of the user, PDF or not. A failure is a sentence to show. */
export async function readPdf(path: string, read: (path: string) => Promise<Uint8Array> = readFile): Promise<ReadFile> {
  const name = fileName(path);
  const start = performance.now();
  const duration = () => formatDuration(performance.now() - start);
  try {
    // Before the content: what is written meanwhile then leaves a doubt.
    const looking = Promise.all([
      systemFiles.stat(path),
      systemFiles.follow(path).then(target => systemFiles.stat(dirname(target))),
      statHere(path),
    ]);
    const [state, folder] = await inTime(looking, LONGEST_LOOK);
    // A device never ends, and a pipe waits for its writer: a few would hold up all other files.
    if (!state.isFile && !state.isFolder) throw Object.assign(new Error(path), { code: 'EINVAL' });
    const bytes = await read(path);
    // Whoever has the bytes can compare them: the checksum is for what no date can tell apart.
    const version = versionOf(state, folder.device, isFresh(state) ? await checksumOf([bytes]) : undefined);
    note('INFO', 'ouverture', `${name} · ${formatSize(bytes.length)} · lu en ${duration()}`);
    return { path, name, bytes, version };
  } catch (cause) {
    const { code, message } = cause as NodeJS.ErrnoException;
    note('AVERT', 'ouverture', `${name} · non lu (${code ?? message}) après ${duration()}`);
    throw new Error(unreadable(name, code), { cause });
  }
}

/** For a page, all at the same time; the first failure is the answer. */
export const readFiles = (paths: readonly string[]) =>
  Promise.all(
    paths.map(async path => {
      await inTime(checkPageRead(path), LONGEST_LOOK).catch(error => {
        throw codeOf(error) === 'ETIMEDOUT' ? new Error(unreadable(fileName(path), 'ETIMEDOUT')) : error;
      });
      return readPdf(path);
    }),
  );

export function unreadable(name: string, code = t('erreur inconnue')): string {
  switch (code) {
    case 'ENOENT':
      return t('« {name} » est introuvable : il a peut-être été déplacé ou supprimé.', { name });
    case 'EBUSY':
    case 'EPERM':
    case 'EACCES':
      return t(
        '« {name} » ne peut pas être lu : il est peut-être ouvert dans un autre logiciel, ou vous n’avez pas le droit de le lire.',
        { name },
      );
    case 'ELOOP':
      return t('« {name} » ne peut pas être lu : c’est un lien, qui mène ailleurs.', { name });
    case 'ETIMEDOUT':
    // Windows' word for a server out of reach, and for a file that lies in the cloud alone.
    case 'UNKNOWN':
      return t(
        '« {name} » ne peut pas être lu : le serveur ou le cloud (OneDrive…) qui le garde ne répond sans doute pas. Vérifiez la connexion au réseau, puis réessayez.',
        { name },
      );
    default:
      return t('« {name} » ne peut pas être lu ({code}).', { name, code });
  }
}
