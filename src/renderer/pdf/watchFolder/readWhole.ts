import type { PlatformFile } from '../../../bridge/documents';
import { t } from '../../i18n';
import type { FileReference } from '../../platform/batch';
import type { Platform } from '../../platform/platform';

const STILL_WRITTEN = 'FileStillWritten';

/** Its file is still growing: it is to be tried again later, and nothing has been made of it. */
export const isStillWritten = (error: unknown) => error instanceof Error && error.name === STILL_WRITTEN;

/** A file that nobody has changed while it was read. */
export async function readWhole(
  { fileInfo, readFile }: Pick<Platform, 'fileInfo' | 'readFile'>,
  { name, location }: FileReference,
): Promise<PlatformFile> {
  const [before] = await fileInfo([location]);
  const file = await readFile(location);
  const [after] = await fileInfo([location]);
  // One that can't be looked at, and yet be read, has nothing to compare.
  const isWhole = !before || !after || (sameFacts(before, after) && after.size === file.bytes.length);
  if (isWhole) return file;
  const error = new Error(t('« {name} » est encore en cours d’écriture.', { name }));
  throw Object.assign(error, { name: STILL_WRITTEN });
}

export type Facts = NonNullable<Awaited<ReturnType<Platform['fileInfo']>>[number]>;
export const sameFacts = (one: Facts, other: Facts) => one.size === other.size && one.modified === other.modified;
