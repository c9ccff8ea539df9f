// Exports without a browser, which starts slowly. Only pictures need one.
import './asPage';
import { openPdf } from '../../src/core/pdf/openPdf';
import type { ExportSource } from '../../src/renderer/pdf/exporting/exportSource';
import { writeExcel } from '../../src/renderer/pdf/exporting/writeExcel';
import { writePlainText } from '../../src/renderer/pdf/exporting/writePlainText';
import { writeRichText } from '../../src/renderer/pdf/exporting/writeRichText';
import { writeWord } from '../../src/renderer/pdf/exporting/writeWord';
import type { EngineDocument } from '../../src/renderer/pdf/opening/engine';
import { loadOnce } from '../../src/renderer/pdf/workers/loadOnce';
import type { ExportFormat } from '../../test/exportPage/main';
import { ENGINE_DATA, loadEngine } from './loadEngine';

type Writer = (source: ExportSource) => Promise<{ bytes: Uint8Array }>;

const plain = { title: 'Essai', images: false } as const;
/**
 * What has no writer here is exported in a page: `needsPage` is read off this table, so adding a
 * writer moves its format out of the browser.
 */
const WRITERS: Partial<Record<ExportFormat, Writer>> = {
  text: source => writePlainText(source, { stripEdges: false, encoding: 'utf8' }),
  word: source => writeWord(source, plain),
  rtfText: source => writeRichText(source, { ...plain, format: 'rtf', rich: false }),
  wpd: source => writeRichText(source, { ...plain, format: 'wpd', rich: true }),
  excel: source => writeExcel(source, {}),
};

export const needsPage = (format: ExportFormat) => !WRITERS[format];

export async function exportHere(file: Uint8Array, format: ExportFormat) {
  const start = performance.now();
  // The document is handed over as a function that opens it, and the clock already runs, so
  // opening counts as part of the export.
  const source: ExportSource = {
    file: new Blob([file as Uint8Array<ArrayBuffer>]),
    doc: loadOnce(() => openPdf(file)),
    // Only for pages that can't be read otherwise. Loaded earlier, its replacements for functions of Node slow all else down.
    pdf: loadOnce(async () => {
      const { getDocument } = await loadEngine();
      // The engine gets a copy, because pdf.js may take over the buffer it is given, while `file`
      // also serves `doc` and stays the caller's.
      const options = { data: file.slice(), verbosity: 0, fontExtraProperties: true, ...ENGINE_DATA };
      return (await getDocument(options).promise) as EngineDocument;
    }),
    lostText: new Map(),
    onProgress() {},
  };
  // A format without a writer gives an empty file and no error, so ask `needsPage` first. No page
  // waits here, hence a pause of 0.
  const { bytes } = (await WRITERS[format]?.(source)) ?? { bytes: new Uint8Array() };
  return { bytes, ms: performance.now() - start, pauseMs: 0 };
}
