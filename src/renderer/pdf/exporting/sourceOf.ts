import { openPdf } from '../../../core/pdf/openPdf';
import { startPdf } from '../opening/engine';
import { bytesOf } from '../opening/engineInWorker';
import { loadOnce } from '../workers/loadOnce';
import type { ExportSource } from './exportSource';

/** A finished PDF for the writers, in their worker. */
export const sourceOf = (
  file: Blob,
  password: string | undefined,
  onProgress: ExportSource['onProgress'],
): ExportSource => ({
  file,
  password,
  pdf: loadOnce(async () => (await startPdf(bytesOf(file), password, { withoutFilters: true })).pdf),
  doc: loadOnce(async () => openPdf(new Uint8Array(await file.arrayBuffer()), password)),
  lostText: new Map(),
  onProgress,
});
