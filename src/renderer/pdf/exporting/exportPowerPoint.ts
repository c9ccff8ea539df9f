import { type ExportWatch, inExportWorker } from './inExportWorker';
import type { PowerPointOptions } from './writePowerPoint';

/** A presentation with a slide for each page of a finished PDF, whose bytes are used up. */
export const exportPowerPoint = (bytes: Uint8Array, options: PowerPointOptions, watch: ExportWatch = {}) =>
  inExportWorker('powerPoint', bytes, watch, options);
