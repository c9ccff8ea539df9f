import type { PageRef } from '../../../core/document/pageRef';
import type { DocumentSource } from '../opening/source';
import { unreadPages } from '../printing/unreadPages';
import { type ExportWatch, inExportWorker } from './inExportWorker';

/**
 * The build of these pages, with pictures of those that only the rendering engine can read: it left them blank. Zones
 * marked for redaction are black there. Nothing when there are none; otherwise the bytes are used up.
 */
export async function drawUnreadPages(
  bytes: Uint8Array,
  pages: readonly PageRef[],
  sources: readonly DocumentSource[],
  watch: ExportWatch,
): Promise<Uint8Array | undefined> {
  const unread = await unreadPages(pages, sources);
  return unread && (await inExportWorker('withUnreadPictures', bytes, watch, unread)).bytes;
}
