import type { Desktop } from '../../bridge/contract';
import type { FileFilter } from '../../bridge/files';
import type { FileVersion } from '../../core/saving/fileVersion';
import { SaveFailure } from '../../core/saving/saveFailure';
import { joinBytes } from '../../shared/joinBytes';
import { Signal } from '../../shared/signal';
import { guarded } from '../guarded';
import { suggestedSavePath } from './saveFolder';
import { noteSameStart, noteStored, storedStart } from './storedBytes';

/** Exactly one "done" or "failed" follows each "start". */
export type SaveEvent = { phase: 'start' | 'done' | 'failed'; location: string };

/** The most that is on its way to the core at a time, in bytes. */
export const SAVE_CHUNK = 8 * 1024 ** 2;

const saves = new Signal<[SaveEvent]>();

/** Whoever saves leaves the bytes unchanged until the save has ended. Its failure is a sentence for the user. */
export function savingServices(desktop: Desktop) {
  async function writeDocument(path: string, bytes: Uint8Array, choices: Write = {}) {
    const { pdf = /\.pdf$/i.test(path) } = choices;
    saves.emit({ phase: 'start', location: path });
    try {
      const version = await sendDocument(desktop, path, bytes, { ...choices, pdf });
      saves.emit({ phase: 'done', location: path });
      return version;
    } catch (error) {
      saves.emit({ phase: 'failed', location: path });
      throw error;
    }
  }

  return {
    /** The path that the user chooses; null when he cancels. Without filters he chooses a PDF. */
    chooseSavePath: (suggestedName: string, filters?: FileFilter[]) =>
      desktop.chooseSavePath(suggestedSavePath(suggestedName), filters),
    /**
     * Returns what the file is now. With `expected` it fails when the file is no longer that. Until all has been sent,
     * `signal` leaves the file as it was.
     */
    saveTo: (location: string, bytes: Uint8Array, expected?: FileVersion, signal?: AbortSignal) =>
      writeDocument(location, bytes, { expected, signal }),
    /** Saves a file as it was read, with an update behind it: only the update is sent. Returns the whole file, too. */
    async saveUpdated(
      location: string,
      file: Uint8Array,
      update: Uint8Array,
      expected?: FileVersion,
      signal?: AbortSignal,
    ) {
      const bytes = joinBytes([file, update]);
      noteSameStart(file, bytes);
      return { bytes, version: await writeDocument(location, bytes, { expected, signal }) };
    },
    /** As `saveTo`, for a file of any other type. */
    saveFileTo: (location: string, bytes: Uint8Array, expected?: FileVersion) =>
      writeDocument(location, bytes, { pdf: false, expected }),
    /** Fails only where a server doesn't answer. */
    hasChanged: (location: string, since: FileVersion) =>
      desktop.hasChanged(location, since).catch(() => {
        throw new SaveFailure({ ok: false, cause: 'network', code: 'ETIMEDOUT', path: location });
      }),
    /** Whether these bytes, which the page still has, are all of the file in this state. */
    isStoredAs: (bytes: Uint8Array, version: FileVersion) => {
      const stored = storedStart(bytes);
      return stored?.version === version && stored.length === bytes.length;
    },
    /** Of the file there, or of none. */
    fileVersion: (location: string) => desktop.fileVersion(location),
    /** Every save of this page, whoever asks for it. */
    onSave: (listener: (event: SaveEvent) => void) => saves.on(guarded(listener)),
  };
}

interface Write {
  pdf?: boolean;
  expected?: FileVersion | undefined;
  signal?: AbortSignal | undefined;
}

/** Sends a document without telling anybody: what the user saves goes through `savingServices`. */
export async function sendDocument(
  desktop: Desktop,
  path: string,
  bytes: Uint8Array,
  { pdf = false, expected, signal }: Write,
) {
  const token = await desktop.saveBegin(path, bytes.length, pdf, expected);
  try {
    const stored = storedStart(bytes);
    const start = stored && (await desktop.saveStored(token, stored)) ? stored.length : 0;
    for (let at = start; at < bytes.length; at += SAVE_CHUNK) {
      signal?.throwIfAborted();
      await desktop.saveChunk(token, bytes.subarray(at, at + SAVE_CHUNK));
    }
    signal?.throwIfAborted();
  } catch (error) {
    // The core may have dropped it already.
    desktop.saveAbort(token).catch(() => {});
    throw error;
  }
  const outcome = await desktop.saveCommit(token);
  if (!outcome.ok) throw new SaveFailure(outcome);
  const { version } = outcome;
  noteStored({ bytes, location: path, version });
  return version;
}
