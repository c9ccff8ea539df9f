import { t } from '../../i18n';
import type { DocumentFile } from '../../pdf/opening/source';
import { type OfficeExportSettings, type OfficeFormat, readsText } from '../../state/exports/officeExport';
import type { ActionWindow, AppWindow } from '../../window/appWindow';
import type { Target } from '../files/saving/target';
import { buildOther, type ExportChoice, type Exported, watching } from './buildExported';
import { FILE_TYPES } from './fileTypes';
import { type MadeOutput, saveOutput } from './saveOutput';

export interface OfficeExportRequest extends OfficeExportSettings {
  /** From 1. All without them. */
  pages?: ExportChoice['pages'];
  open: boolean;
  /** Further PDFs of the workbook. */
  others: readonly DocumentFile[];
}

/** Saves pages as a workbook, a presentation or an XPS file. */
export const exportOffice = (app: AppWindow, format: OfficeFormat, request: OfficeExportRequest, target?: Target) =>
  app.run(t('conversion'), app =>
    saveOutput(app, {
      types: [
        { excel: FILE_TYPES.xlsx, powerpoint: FILE_TYPES.pptx, xps: FILE_TYPES[request.openXps ? 'oxps' : 'xps'] }[
          format
        ],
      ],
      target,
      choice: readsText(format, request) ? request : { pages: request.pages },
      isPictured: format !== 'excel',
      open: request.open,
      write: (app, pdf) => WRITERS[format](app, pdf, request),
      says: (_made, saved) => t('Converti : {saved}', { saved }),
    }),
  );

type Write = (app: ActionWindow, pdf: Exported, request: OfficeExportRequest) => Promise<MadeOutput>;

const WRITERS: Readonly<Record<OfficeFormat, Write>> = {
  async excel(app, { bytes, title, zones }, request) {
    const { sheetPerPage, sheetPerTable, tablesOnly, images, graphics, fills, oneSheet } = request;
    const others: Awaited<ReturnType<typeof buildOther>>[] = [];
    for (const other of request.others) others.push(await buildOther(app, other, request));
    const { exportExcel } = await import('../../pdf/exporting/exportExcel');
    return exportExcel(
      bytes,
      {
        sheetPerPage,
        sheetPerTable,
        tablesOnly,
        images,
        graphics,
        fills,
        oneSheet,
        name: `${title}.pdf`,
        others,
        zones,
      },
      watching(app, t('Conversion')),
    );
  },
  async powerpoint(app, { bytes }, { editable, dpi, colors, forceOcr }) {
    const { exportPowerPoint } = await import('../../pdf/exporting/exportPowerPoint');
    const options = { editable, dpi, colors, ocrText: forceOcr && editable };
    return exportPowerPoint(bytes, options, watching(app, t('Conversion')));
  },
  async xps(app, { bytes, title }, { dpi, colors, xpsText: text, openXps }) {
    const { exportXps } = await import('../../pdf/exporting/exportXps');
    return exportXps(bytes, { title, dpi, colors, text, openXps }, watching(app, t('Conversion')));
  },
};
