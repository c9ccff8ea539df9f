import type { ExportHostProps } from '../whileExporting';
import { ExportImagesDialog } from './ExportImagesDialog';
import { exportImages, refusalFor } from './exportImages';

export default function ExportImagesHost({
  app,
  pageCount,
  selected,
  settingsOnly,
  onClose,
}: ExportHostProps<'images'>) {
  const all = Array.from({ length: pageCount }, (_, index) => index + 1);
  const chosen = (onlySelected: boolean) => (onlySelected ? selected : all);
  return (
    <ExportImagesDialog
      {...{ pageCount, settingsOnly, onClose }}
      selectedCount={selected.length}
      refusalFor={(settings, onlySelected) => refusalFor(app, chosen(onlySelected), settings)}
      onExport={(settings, onlySelected) => exportImages(app, settings, chosen(onlySelected))}
    />
  );
}
