import type { copiedFileMembers } from '../../bridge/copiedFiles';
import type { PageHandlers } from '../shell/serve';
import { Handover } from './handover';

const PATIENCE_MS = 20_000;

/** Keeps the files of comments as long as these are what was copied last: the tab that they come from may be closed. */
export function createCopiedFiles(): PageHandlers<typeof copiedFileMembers> {
  let files = new Map<string, Handover<Uint8Array>>();
  return {
    copiedFilesAre(_caller, ids) {
      files = new Map(ids.map(id => [id, files.get(id) ?? new Handover()]));
    },
    copiedFilePut: (_caller, id, bytes) => files.get(id)?.give(bytes),
    copiedFileGet: ({ signal }, id) => files.get(id)?.take(PATIENCE_MS, signal) ?? null,
  };
}
