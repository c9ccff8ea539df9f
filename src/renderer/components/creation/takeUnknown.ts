import { fileKind } from '../../../core/creation/fileType';
import { t } from '../../i18n';
import type { AppWindow } from '../../window/appWindow';
import type { FileToConvert } from '../files/incoming/convertFiles';

/** In bytes. */
const LARGEST = 100 * 1024 ** 2;

interface Unknown {
  name: string;
  /** Empty for one that lies on no disk. */
  location: string;
  size: number;
  /** The bytes; nothing for what can't be read. */
  read(): Promise<Uint8Array | undefined>;
}

/** A file whose name says nothing: its content tells what it is. Fails with a sentence when the program doesn't take it. */
export async function takeUnknown(
  { platform }: AppWindow,
  { name, location, size, read }: Unknown,
): Promise<FileToConvert> {
  if (location && (await platform.batch.listFolder(location, []).catch(() => undefined)))
    throw new Error(t('« {name} » est un dossier : « Combiner des PDF » réunit les fichiers d’un dossier.', { name }));
  const bytes = size <= LARGEST ? await read() : undefined;
  const file = bytes && { name, bytes };
  if (file && fileKind(file)) return location ? { ...file, location } : file;
  throw new Error(
    t(
      '« {name} » n’est pas ouvert : ce type de fichier n’est pas pris en charge. Imprimez-le en PDF depuis le logiciel qui l’ouvre.',
      { name },
    ),
  );
}
