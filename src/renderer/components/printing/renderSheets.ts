import type { SheetPicture } from '../../../bridge/printing';
import { paperKey } from '../../../core/printing/paperKey';
import { drawSheets } from '../../pdf/printing/drawSheets';
import type { AppWindow } from '../../window/appWindow';
import { printBytes, type Report } from './printBytes';
import type { PrintChoice } from './printChoice';

const QUALITY = 0.92;

/** The sheets of a print as pictures, each with its tray, drawn as they are asked for. */
export async function* renderSheets(
  app: AppWindow,
  choice: PrintChoice,
  onDrawing: Report,
  /** Before they are drawn. */
  onLayout?: Report,
): AsyncGenerator<SheetPicture, void> {
  const { dpi, direct } = choice;
  const { bytes } = await printBytes(app, choice, { onProgress: onLayout });
  for await (const { blob, width, height } of drawSheets(bytes, { dpi, quality: QUALITY, onProgress: onDrawing })) {
    yield {
      bytes: new Uint8Array(await blob.arrayBuffer()),
      jpeg: blob.type === 'image/jpeg',
      width,
      height,
      source: direct?.trays[paperKey(width * 72, height * 72)] ?? '',
    };
  }
}
