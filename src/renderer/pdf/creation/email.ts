import type { Platform } from '../../platform/platform';
import type { NamedFile } from './images';

/** Makes a PDF of an attached file. One that fails is attached as it is. */
export type ConvertAttachment = (file: NamedFile) => Promise<Uint8Array>;

/** An .eml or .msg file, by the choices that are stored for mails. */
export async function emailWithOptions(
  platform: Pick<Platform, 'web'>,
  bytes: Uint8Array,
  convert?: ConvertAttachment,
  signal?: AbortSignal,
): Promise<Uint8Array> {
  throw new Error(`${!platform} ${bytes.length} ${!convert} ${signal?.aborted}`);
}
