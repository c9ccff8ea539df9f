import type { PlatformFile } from '../../../bridge/documents';
import { sameFacts } from '../../../shared/sameFacts';
import { t } from '../../i18n';
import type { FileReference } from '../../platform/batch';
import type { Platform } from '../../platform/platform';

/** A file that nobody has changed while it was read. */
export async function readWhole(
  { fileInfo, readFile }: Pick<Platform, 'fileInfo' | 'readFile'>,
  { name, location }: FileReference,
): Promise<PlatformFile> {
  const [before] = await fileInfo([location]);
  const file = await readFile(location);
  const [after] = await fileInfo([location]);
  // A file that can't be looked at, and yet be read, has nothing to compare.
  const isWhole = !before || !after || (sameFacts(before, after) && after.size === file.bytes.length);
  if (!isWhole) throw new Error(t('« {name} » est encore en cours d’écriture.', { name }));
  return file;
}
