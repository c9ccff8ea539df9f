// For a worker with a rendering engine of its own: to be imported before the engine is used.
import { nextTask } from '../workers/nextTask';
import type { FileBytes } from './engine';

/** Of workers only, which the page's types don't know. */
declare class FileReaderSync {
  readAsArrayBuffer(blob: Blob): ArrayBuffer;
}

/** The bytes of a file, of which only what is needed is read. */
export function bytesOf(file: Blob): FileBytes {
  const reader = new FileReaderSync();
  const slice = (begin?: number, end?: number) => new Uint8Array(reader.readAsArrayBuffer(file.slice(begin, end)));
  return { length: file.size, slice };
}

// The engine looks for its worker, its fonts and its canvases where a page has them.
Object.assign(globalThis, {
  window: globalThis,
  // Frames are not waited for: nobody looks on, and a hidden tab would have none at all.
  requestAnimationFrame: (next: () => void) => void nextTask().then(next),
  document: {
    baseURI: location.href,
    fonts: (globalThis as unknown as FontFaceSource).fonts,
    createElement: () => new OffscreenCanvas(1, 1),
  },
});
