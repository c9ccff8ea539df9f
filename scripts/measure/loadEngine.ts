import { join } from 'node:path';
import { ENGINE_FOLDER } from './files';

/** Where the engine finds its data, for `getDocument`. */
export const ENGINE_DATA = {
  cMapUrl: join(ENGINE_FOLDER, 'cmaps/'),
  standardFontDataUrl: join(ENGINE_FOLDER, 'standard_fonts/'),
  wasmUrl: join(ENGINE_FOLDER, 'wasm/'),
  iccUrl: join(ENGINE_FOLDER, 'iccs/'),
};

/** The engine expects Node.js 22: these two are what it misses in 20. Its worker runs in this thread. */
export async function loadEngine() {
  Object.assign(Promise, {
    withResolvers() {
      const settle = {};
      const promise = new Promise((resolve, reject) => Object.assign(settle, { resolve, reject }));
      return { promise, ...settle };
    },
  });
  if (!('transferToFixedLength' in ArrayBuffer.prototype)) {
    Object.assign(ArrayBuffer.prototype, {
      transferToFixedLength(this: ArrayBuffer, length?: number) {
        return this.slice(0, length);
      },
    });
  }
  const engine = await import('pdfjs-dist/legacy/build/pdf.mjs');
  await import(join(ENGINE_FOLDER, 'legacy/build/pdf.worker.mjs'));
  return engine;
}
