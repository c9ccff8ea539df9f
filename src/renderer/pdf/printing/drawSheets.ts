import { t } from '../../i18n';
import { startDrawer } from './startDrawer';

/** Beyond it, pictures without loss take too much memory. */
const MOST_WITHOUT_LOSS = 30;

export interface SheetsWanted {
  dpi: number;
  /** Up to 1, of the JPEG files that long prints become. */
  quality?: number;
  /** Called before each sheet, and at the end. */
  onProgress?(done: number, total: number): void;
}

export interface DrawnSheet {
  blob: Blob;
  /** In inches. */
  width: number;
  height: number;
}

/** The pages of a finished print as pictures, one after the other as they are asked for. The bytes are used up. */
export async function* drawSheets(
  bytes: Uint8Array,
  { dpi, quality = 0.95, onProgress }: SheetsWanted,
): AsyncGenerator<DrawnSheet, void> {
  const { call, end } = startDrawer(() => t('Rendu de page impossible'));
  try {
    const total = await call('open', { bytes });
    const type = total > MOST_WITHOUT_LOSS ? 'image/jpeg' : 'image/png';
    for (let index = 0; index < total; index++) {
      onProgress?.(index, total);
      yield await call('draw', index, { dpi, type, quality });
    }
    onProgress?.(total, total);
  } finally {
    end();
  }
}
