import { onTestFinished, vi } from 'vitest';
import type { Desktop } from '../src/bridge/contract';
import type { FileVersion } from '../src/core/saving/fileVersion';
import { createDesktopPlatform } from '../src/renderer/platform/platform';
import { fileName } from '../src/shared/fileName';

interface Upload {
  path: string;
  expected: FileVersion | undefined;
  bytes: Uint8Array;
  received: number;
}

/** Another one for each array that stands for a file's content. */
const versionOf = (bytes?: Uint8Array): FileVersion =>
  bytes ? { device: '', size: bytes.length, checksum: numberOf(bytes) } : { device: '', size: null };
const numbers = new WeakMap<Uint8Array, number>();
function numberOf(bytes: Uint8Array) {
  const number = numbers.get(bytes) ?? ++lastNumber;
  numbers.set(bytes, number);
  return number;
}
let lastNumber = 0;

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
        return { path, name: fileName(path), bytes, version: versionOf(bytes) };
      }),
    async fileContent(path) {
      const bytes = files.get(path)?.slice();
      return bytes ? { bytes, gaps: [] } : 'gone';
    },
    claimFiles: async files => files.map(() => true),
    releaseFiles() {},
    chooseSavePath: async () => picks.shift() ?? null,
    fileVersion: async path => versionOf(files.get(path)),
    hasChanged: async (path, { checksum }) => checksum !== versionOf(files.get(path)).checksum,
    async saveBegin(path, size, _pdf, expected) {
      const token = `save ${uploads.size}`;
      uploads.set(token, { path, expected, bytes: new Uint8Array(size), received: 0 });
      return token;
    },
    async saveChunk(token, piece) {
      const upload = uploads.get(token) as Upload;
      upload.bytes.set(piece, upload.received);
      upload.received += piece.length;
    },
    async saveStored(token, { location, version, length }) {
      const stored = files.get(location);
      if (versionOf(stored).checksum !== version.checksum) return false;
      await core.saveChunk(token, (stored as Uint8Array).subarray(0, length));
      return true;
    },
    async saveCommit(token) {
      const { path, bytes, expected } = uploads.get(token) as Upload;
      const found = versionOf(files.get(path));
      if (expected && expected.checksum !== found.checksum) {
        return { ok: false, cause: files.has(path) ? 'changed' : 'fileGone', code: '', path, found };
      }
      files.set(path, bytes);
      return { ok: true, attempts: 1, inPlace: false, version: versionOf(bytes) };
    },
    saveAbort: async () => {},
    ...members,
  } satisfies Partial<Desktop>;
  vi.stubGlobal('desktop', core);
  onTestFinished(() => void vi.unstubAllGlobals());
  return { platform: createDesktopPlatform(), core, files, picks };
}
