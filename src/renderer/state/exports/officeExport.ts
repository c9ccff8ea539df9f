import type { ColorMode } from '../../../core/images/pixelColors';
import { between, oneOf } from '../../../shared/json';
import { readStored, writeStored, writeStoredJson } from '../storage/storage';
import { DEFAULT_READING, type ReadingChoice, readExportSettings } from './reading';
import { LEAST_DPI, MOST_DPI, USUAL_DPI } from './resolution';

export type OfficeFormat = 'excel' | 'powerpoint' | 'xps';

/** One record for each format, which heeds some of them. */
export interface OfficeExportSettings extends ReadingChoice {
  /** Without both, Excel gets one sheet for all. */
  sheetPerPage: boolean;
  sheetPerTable: boolean;
  tablesOnly: boolean;
  images: boolean;
  /** Charts that are drawn in the PDF become pictures. */
  graphics: boolean;
  /** The colours behind texts become those of cells. */
  fills: boolean;
  /** Several PDFs on one sheet. */
  oneSheet: boolean;
  /** PowerPoint: texts, instead of the picture of each page. */
  editable: boolean;
  /** Of the pictures of pages. */
  dpi: number;
  colors: ColorMode;
  /** XPS: the text lies over the pictures, and isn't seen. */
  xpsText: boolean;
  openXps: boolean;
}

const DEFAULTS: OfficeExportSettings = {
  ...DEFAULT_READING,
  sheetPerPage: true,
  sheetPerTable: false,
  tablesOnly: false,
  images: true,
  graphics: false,
  fills: false,
  oneSheet: false,
  editable: false,
  dpi: USUAL_DPI,
  colors: 'color',
  xpsText: false,
  openXps: false,
};

/** Whether the file gets texts. Otherwise pages are pictures, whatever is on them. */
export const readsText = (format: OfficeFormat, { editable }: OfficeExportSettings) =>
  format === 'excel' || (format === 'powerpoint' && editable);

const keyOf = (format: OfficeFormat) => `ostrel.conversion.${format}`;

export const loadOfficeSettings = (format: OfficeFormat) =>
  readExportSettings(keyOf(format), DEFAULTS, {
    dpi: between(LEAST_DPI, MOST_DPI),
    colors: oneOf(['color', 'gray', 'bw']),
  });

export const saveOfficeSettings = (format: OfficeFormat, settings: OfficeExportSettings) =>
  writeStoredJson(keyOf(format), settings);

/** The file is opened afterwards, of whichever format. */
const OPEN = 'ostrel.conversion.ouvrir';
export const loadOpensOffice = () => readStored(OPEN) !== '0';
export const saveOpensOffice = (opens: boolean) => writeStored(OPEN, opens ? '1' : '0');
