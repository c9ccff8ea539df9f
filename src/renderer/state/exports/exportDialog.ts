import type { AppWindow } from '../../window/appWindow';
import { defineSlice } from '../../window/slices';
import { backstage } from '../frame/frame';

export type ExportFormat =
  'word' | 'text' | 'wordForm' | 'excel' | 'powerpoint' | 'xps' | 'wordPerfect' | 'rtf' | 'images';

/** Whose dialog is open. */
export const exportDialog = defineSlice({
  format: null as ExportFormat | null,
  /** The dialog stores the settings, and exports nothing. */
  settingsOnly: false,
});

export const askExport = (format: ExportFormat) => (app: AppWindow) =>
  app.set(exportDialog, { format, settingsOnly: false });

/** Leaves the page of options. */
export function askExportSettings(app: AppWindow, format: ExportFormat) {
  app.set(backstage, { shown: null });
  app.set(exportDialog, { format, settingsOnly: true });
}
