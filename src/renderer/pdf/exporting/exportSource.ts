import type { PDFDocument } from '../../../core/pdf/pdflib';
import type { EngineDocument } from '../opening/engine';
import type { LostArea } from './lostText';

/** The finished PDF that is exported, as its writer finds it in the worker. */
export interface ExportSource {
  /** Other workers can read it without a copy. */
  file: Blob;
  password?: string | undefined;
  /** In the rendering engine. Opened at its first use, once. */
  pdf(): Promise<EngineDocument>;
  /** In the object library. The same for all: who changes it opens his own. */
  doc(): Promise<PDFDocument>;
  /** Filled by `noteLostText`: see `LostText`. */
  lostText: Map<number, readonly LostArea[]>;
  /** To be called before each page, and at the end. */
  onProgress(done: number, total: number): void;
}
