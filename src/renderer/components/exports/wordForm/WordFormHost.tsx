/*
 * Joins the dialog to its export: the settings it gives back go to exportWordFormFile together
 * with the window.
 */
import type { ExportHostProps } from '../whileExporting';
import { exportWordFormFile } from './exportWordFormFile';
import { WordFormDialog } from './WordFormDialog';

export default function WordFormHost({ app, settingsOnly, onClose }: ExportHostProps<'wordForm'>) {
  return (
    <WordFormDialog
      settingsOnly={settingsOnly}
      onClose={onClose}
      onExport={settings => exportWordFormFile(app, settings)}
    />
  );
}
