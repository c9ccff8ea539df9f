import type { ComponentType } from 'react';
import { documentState } from '../../state/document/document';
import { type ExportFormat, exportDialog } from '../../state/exports/exportDialog';
import { pagesChosen, selection } from '../../state/selection';
import type { AppWindow } from '../../window/appWindow';
import { useAppWindow, useSlice } from '../../window/hooks';

export interface ExportHostProps<Format extends ExportFormat> {
  app: AppWindow;
  format: Format;
  pageCount: number;
  /** From 1: those that are selected in the window. */
  selected: readonly number[];
  /** Opened from the options: it stores the settings, and exports nothing. */
  settingsOnly: boolean;
  onClose(): void;
}

/** For the `dialogs` of a feature: draws this one while an export in one of the formats is asked for. */
export const whileExporting = <Format extends ExportFormat>(
  Dialog: ComponentType<ExportHostProps<Format>>,
  ...formats: Format[]
) =>
  function OpenExportDialog() {
    const app = useAppWindow();
    const { format: asked, settingsOnly } = useSlice(exportDialog);
    const pages = useSlice(documentState, ({ pages }) => pages);
    const selectedPages = useSlice(selection, pagesChosen);
    const format = formats.find(format => format === asked);
    if (!format) return null;
    const selected = settingsOnly ? [] : pages.flatMap(({ id }, index) => (selectedPages.has(id) ? index + 1 : []));
    const onClose = () => app.set(exportDialog, { format: null });
    return <Dialog {...{ app, format, settingsOnly, selected, onClose }} pageCount={pages.length} />;
  };
