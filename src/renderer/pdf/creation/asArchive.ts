import type { PdfALevel } from '../../../core/metadata/standard';
import { buildDocument } from '../building/buildDocument';
import { openSource } from '../opening/openSource';

/** A PDF that the program has just made, as one for archives. */
export async function asArchive(bytes: Uint8Array, level: PdfALevel, signal?: AbortSignal): Promise<Uint8Array> {
  const { source, pages, extras } = await openSource({ name: '', bytes });
  try {
    const built = await buildDocument([source], pages, extras, { pdfa: { level }, ...(signal && { signal }) });
    return built.bytes;
  } finally {
    await source.destroy();
  }
}
