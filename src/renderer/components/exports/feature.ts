import { askExport } from '../../state/exports/exportDialog';
import type { Feature } from '../../window/feature';
import { lateDialog } from '../kit/dialogs/lateDialog';
import { whileExporting } from './whileExporting';

const WordExportHost = lateDialog(() => import('./WordExportHost'));
const OfficeExportHost = lateDialog(() => import('./OfficeExportHost'));

const area = () => import('./exportArea');

export const exportsFeature: Feature = {
  commands: {
    exportWord: askExport('word'),
    exportText: askExport('text'),
    exportExcel: askExport('excel'),
    exportPowerPoint: askExport('powerpoint'),
    exportXps: askExport('xps'),
  },
  dialogs: {
    wordExport: whileExporting(WordExportHost, 'word', 'text'),
    officeExport: whileExporting(OfficeExportHost, 'excel', 'powerpoint', 'xps'),
  },
  options: { exports: async () => (await import('./ConversionSettings')).ConversionSettings },
  areaActions: {
    excel: async (app, zone) => (await area()).exportArea(app, zone, 'excel'),
    word: async (app, zone) => (await area()).exportArea(app, zone, 'word'),
    rtf: async (app, zone) => (await area()).exportArea(app, zone, 'rtf'),
    powerpoint: async (app, zone) => (await area()).areaAsSlide(app, zone),
  },
};
