import type { BinaryId } from '../../../core/document/binaries';
import { binaries } from '../../state/comments/comments';

const urls = new Map<BinaryId, string | undefined>();

/** For pictures in the page. Binaries stay for as long as the page does, and so do their addresses. */
export function binaryUrl(id: BinaryId, type: string): string | undefined {
  if (!urls.has(id)) {
    const bytes = binaries.get(id);
    urls.set(id, bytes && URL.createObjectURL(new Blob([bytes as Uint8Array<ArrayBuffer>], { type })));
  }
  return urls.get(id);
}
