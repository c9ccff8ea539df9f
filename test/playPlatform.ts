import { onTestFinished, vi } from 'vitest';
import type { Desktop } from '../src/bridge/contract';
import { createDesktopPlatform } from '../src/renderer/platform/platform';
import { fileName } from '../src/shared/fileName';

interface Upload {
  path: string;
  bytes: Uint8Array;
  received: number;
}

/**
 * A page's real `Platform` over a core in memory, which reads and saves its `files`. What else a test needs of the core
 * it gives as members of `desktop`.
 */
export function playPlatform(members: Partial<Desktop> = {}) {
  const files = new Map<string, Uint8Array>();
  /** The paths that the user chooses for saving, in the order of the dialogs; then he cancels. */
  const picks: string[] = [];
  const uploads = new Map<string, Upload>();

  const core = {
    readFiles: async paths =>
      paths.map(path => {
        const bytes = files.get(path);
        if (!bytes) throw new Error(`« ${fileName(path)} » est introuvable`);
        return { path, name: fileName(path), bytes };
      }),
    claimFiles: async files => files.map(() => true),
    releaseFiles() {},
    chooseSavePath: async () => picks.shift() ?? null,
    async saveBegin(path, size) {
      const token = `save ${uploads.size}`;
      uploads.set(token, { path, bytes: new Uint8Array(size), received: 0 });
      return token;
    },
    async saveChunk(token, piece) {
      const upload = uploads.get(token) as Upload;
      upload.bytes.set(piece, upload.received);
      upload.received += piece.length;
    },
    async saveCommit(token) {
      const { path, bytes } = uploads.get(token) as Upload;
      files.set(path, bytes);
      return { ok: true, attempts: 1, inPlace: false };
    },
    saveAbort: async () => {},
    ...members,
  } satisfies Partial<Desktop>;
  vi.stubGlobal('desktop', core);
  onTestFinished(() => void vi.unstubAllGlobals());
  return { platform: createDesktopPlatform(), core, files, picks };
}
