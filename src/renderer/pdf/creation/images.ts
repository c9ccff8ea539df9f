import type { PlatformFile } from '../../../bridge/documents';

export type NamedFile = Pick<PlatformFile, 'name' | 'bytes'>;
/** "image": a page as large as its picture. */
export type ImageSheet = 'a4' | 'letter' | 'image';

/** Picture files as one PDF, with a page for each picture. */
export async function imageFilesToPdf(
  files: readonly NamedFile[],
  sheet: ImageSheet = 'a4',
  signal?: AbortSignal,
): Promise<Uint8Array> {
  throw new Error(`${files.length} ${sheet} ${signal?.aborted}`);
}
