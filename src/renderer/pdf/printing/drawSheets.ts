import type { TiffOptions } from '../../../core/images/tiff/encodeTiff';
import type { Off } from '../../../shared/signal';
import { t } from '../../i18n';
import { handOver } from '../workers/handOver';
import { type Drawer, drawAhead } from './drawAhead';
import { startDrawer } from './startDrawer';

/** Beyond it, pictures without loss take too much memory. */
const MOST_WITHOUT_LOSS = 30;

/**
 * For fewer, a second drawer takes longer to start than it saves. Further ones save nothing: they wait for each other,
 * and each takes up to 200 MB.
 */
const SHEETS_FOR_TWO = 8;

export interface SheetsWanted {
  dpi: number;
  /** Up to 1, of the JPEG files that long prints become. */
  quality?: number;
  /** Called before each sheet, at the end, and regularly in between. What it throws ends the work. */
  onProgress?(done: number, total: number): void;
}

export interface DrawnSheet {
  blob: Blob;
  /** In inches. */
  width: number;
  height: number;
}

/** The pages of a finished print as pictures, in their order. A few are drawn ahead. The bytes are used up. */
export const drawSheets = (bytes: Uint8Array, { dpi, quality = 0.95, onProgress }: SheetsWanted) =>
  drawEach(bytes, onProgress, ({ call }, index, total): Promise<DrawnSheet> => {
    const type = total > MOST_WITHOUT_LOSS ? 'image/jpeg' : 'image/png';
    return call('draw', index, { dpi, quality, type });
  });

/** Draws the sheets as finished pages of a TIFF file, which take less memory than their pixels. */
export const drawTiffPages = (bytes: Uint8Array, options: TiffOptions, onProgress?: SheetsWanted['onProgress']) =>
  drawEach(bytes, onProgress, ({ call }, index) => call('encode', index, options));

async function* drawEach<Sheet>(
  bytes: Uint8Array,
  onProgress: SheetsWanted['onProgress'] = () => {},
  draw: (drawer: Drawer, index: number, total: number) => Promise<Sheet>,
): AsyncGenerator<Sheet, void> {
  const first = spare ?? start();
  spare = undefined;
  const drawers = [first];
  try {
    const file = await first.call('share', handOver(bytes));
    const total = await first.call('open', file);

    if (total >= SHEETS_FOR_TWO && navigator.hardwareConcurrency > 2) {
      const second = start();
      drawers.push(second);
      void second.call('open', file).catch(() => {});
    }

    yield* drawAhead(
      total,
      drawers,
      (drawer, index) => draw(drawer, index, total),
      done => onProgress(done, total),
    );
    onProgress(total, total);
  } finally {
    for (const { end } of drawers) end();
  }
}

const start = () => startDrawer(() => t('Rendu de page impossible'));

let spare: ReturnType<typeof start> | undefined;

/** The dialog's preview goes first. */
const WAIT_MS = 1000;
/** Between the end of the dialog and its print. */
const GAP_MS = 1000;

/** Has an engine ready for a print that may follow, until a moment after the result is called. */
export function prepareDrawing(): Off {
  const timer = setTimeout(() => {
    spare ??= start();
    spare.call('prepare').catch(endSpare);
  }, WAIT_MS);
  return () => {
    clearTimeout(timer);
    setTimeout(endSpare, GAP_MS);
  };
}

function endSpare() {
  spare?.end();
  spare = undefined;
}
