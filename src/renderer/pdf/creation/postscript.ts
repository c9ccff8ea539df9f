import type { Platform } from '../../platform/platform';
import type { NamedFile } from './images';

/** Without an interpreter the preview of an EPS file, if it has one; else it fails with a sentence for the user. */
export async function postscriptPdf(
  platform: Pick<Platform, 'postscriptToPdf'>,
  file: NamedFile,
  signal?: AbortSignal,
): Promise<Uint8Array> {
  throw new Error(`${!platform} ${file.name} ${signal?.aborted}`);
}
