// A page that exports the finished PDF which it is given, and watches its own pauses meanwhile.
import { exportExcel } from '../../src/renderer/pdf/exporting/exportExcel';
import { exportPlainText } from '../../src/renderer/pdf/exporting/exportPlainText';
import { exportRichText } from '../../src/renderer/pdf/exporting/exportRichText';
import { exportWord } from '../../src/renderer/pdf/exporting/exportWord';

/** Another format is a line here, and one in `scripts/measure/exportedWords.ts`. */
const FORMATS = {
  text: (bytes: Uint8Array) => exportPlainText(bytes, { stripEdges: false, encoding: 'utf8' }, {}),
  word: (bytes: Uint8Array) => exportWord(bytes, { title: 'Essai', images: false }),
  wordPictures: (bytes: Uint8Array) => exportWord(bytes, { title: 'Essai', images: true }),
  rtf: (bytes: Uint8Array) => exportRichText(bytes, { title: 'Essai', format: 'rtf', rich: true, images: true }),
  rtfText: (bytes: Uint8Array) => exportRichText(bytes, { title: 'Essai', format: 'rtf', rich: false, images: false }),
  wpd: (bytes: Uint8Array) => exportRichText(bytes, { title: 'Essai', format: 'wpd', rich: true, images: false }),
  excel: (bytes: Uint8Array) => exportExcel(bytes),
  excelPictures: (bytes: Uint8Array) =>
    exportExcel(bytes, { sheetPerPage: true, images: true, graphics: true, fills: true }),
} satisfies Record<string, (bytes: Uint8Array) => Promise<{ bytes: Uint8Array }>>;
export type ExportFormat = keyof typeof FORMATS;

/**
 * Exports the first file of the page's first input, and returns the time taken, the longest pause
 * and the result as text. Without a file it exports zero bytes.
 */
async function exportFile(format: ExportFormat) {
  const file = document.querySelector('input')?.files?.[0];
  const bytes = new Uint8Array((await file?.arrayBuffer()) ?? new ArrayBuffer());
  const start = performance.now();
  // Counting from the start makes a wait before the first tick a pause too.
  let [lastTick, pauseMs] = [start, 0];
  const tick = () => {
    // Keeps the longest gap between two ticks: with ticks at 0, 5 and 125 ms it ends at 120.
    pauseMs = Math.max(pauseMs, performance.now() - lastTick);
    lastTick = performance.now();
  };
  const ticking = setInterval(tick);
  try {
    const result = await FORMATS[format](bytes);
    // The export may have held the thread until its very end, with no timer run since. This tick
    // by hand counts that last gap.
    tick();
    const ms = performance.now() - start;
    return { ms, pauseMs, base64: (result.bytes as unknown as { toBase64(): string }).toBase64() };
  } finally {
    // Also after a failed export, or the timer would go on in the page.
    clearInterval(ticking);
  }
}

declare global {
  interface Window {
    exportFile: typeof exportFile;
  }
}
// Modules keep their names to themselves, so the function is put on the window for callers outside
// this one.
Object.assign(window, { exportFile });
