import type { WatermarkSettings } from '../../../../core/decorations/watermark';
import { documentState } from '../../../state/document/document';
import type { AppWindow } from '../../../window/appWindow';

/** One step of undo, unless nothing changes. */
export function setWatermark(app: AppWindow, watermark: WatermarkSettings | null) {
  const present = app.get(documentState).extras.watermark;
  if (JSON.stringify(watermark) === JSON.stringify(present)) return;
  app.doc.updateExtras(extras => ({ ...extras, watermark }));
}
