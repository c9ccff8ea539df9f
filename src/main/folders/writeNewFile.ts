import { basename, isAbsolute, join } from 'node:path';
import { t } from '../i18n';
import { writeErrorMessage } from '../saving/documentWrite';
import { WriteError } from '../saving/writeError';
import { fillFreeName } from './freeNames';
import { nameAlone } from './targetIn';
import { writeProduced } from './writeProduced';

/** Writes under a free name, or over the file of that name when asked. Returns the name that the file received. */
export async function writeNewFile(
  folder: string,
  name: string,
  bytes: unknown,
  overwrite = false,
  write = writeProduced,
): Promise<string> {
  if (!isAbsolute(folder)) throw folderMissing(folder);
  let path = join(folder, nameAlone(name));
  try {
    if (overwrite) await write(path, bytes);
    else {
      await fillFreeName(path, free => {
        path = free;
        return write(free, bytes);
      });
    }
    return basename(path);
  } catch (error) {
    throw writeMessage(error, folder, basename(path));
  }
}

/** The error for the report of a batch, where each file has a line. */
export function writeMessage(error: unknown, folder: string, name: string): unknown {
  if (!(error instanceof WriteError)) return error;
  // Only the whole sentence says where the copy of the former file is.
  switch (error.backup ? 'other' : error.reason) {
    case 'rights':
      return new Error(t('vous n’avez pas le droit d’écrire dans « {folder} »', { folder }), { cause: error });
    case 'diskFull':
      return new Error(t('plus de place sur le disque de « {folder} »', { folder }), { cause: error });
    case 'folderMissing':
      return folderMissing(folder, error);
    case 'locked':
    case 'readOnly':
      return new Error(
        t('« {safe} » ne peut pas être remplacé (ouvert ailleurs, ou droits insuffisants)', { safe: name }),
        { cause: error },
      );
    default:
      return new Error(writeErrorMessage(error, join(folder, name)), { cause: error });
  }
}

const folderMissing = (folder: string, cause?: unknown) =>
  new Error(t('le dossier « {folder} » est introuvable', { folder }), { cause });
