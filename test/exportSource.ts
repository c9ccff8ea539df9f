import './engineInNode';
import { onTestFinished } from 'vitest';
import { openPdf } from '../src/core/pdf/openPdf';
import type { ExportSource } from '../src/renderer/pdf/exporting/exportSource';
import { startPdf } from '../src/renderer/pdf/opening/engine';

/** A finished PDF as its writers get it, until the test ends. */
export async function exportSource(file: Uint8Array): Promise<ExportSource> {
  const [doc, { pdf, destroy }] = [await openPdf(file), await startPdf(file.slice())];
  onTestFinished(destroy);
  return { file: new Blob([]), doc: async () => doc, pdf: async () => pdf, lostText: new Map(), onProgress() {} };
}
