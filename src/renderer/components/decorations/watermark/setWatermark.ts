import type { WatermarkSettings } from '../../../../core/decorations/watermark';
import type { AppWindow } from '../../../window/appWindow';

/** One step of undo. */
export const setWatermark = (app: AppWindow, watermark: WatermarkSettings | null) =>
  app.doc.updateExtras(extras => ({ ...extras, watermark }));
