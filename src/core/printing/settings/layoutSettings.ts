import { between, type Check, oneOf, readFields } from '../../../shared/json';
import type { ImpositionOptions, PrintLayout, SheetOrientation } from '../printLayout';
import { SHEET_LABELS, type SheetFormat } from '../sheetFormats';

type Imposed<Key extends keyof ImpositionOptions> = NonNullable<ImpositionOptions[Key]>;

/**
 * What the print dialog keeps from one print to the next; `ofDocument` says for how long. Lengths are in millimetres,
 * scales in percent.
 */
export interface PrintLayoutSettings {
  dpi: number;
  comments: boolean;
  /** Only the answers of a form. */
  fieldsOnly: boolean;
  layout: 'single' | ImpositionOptions['kind'];
  /** 0 for a grid of the user's choice. */
  perSheet: number;
  columns: number;
  rows: number;
  poses: Imposed<'poses'>;
  binding: Imposed<'binding'>;
  sheetsPerSignature: number;
  /** Binding and sheets for a booklet of 4 or 8 pages a side, which keeps its own. */
  foldBinding: Imposed<'binding'>;
  foldSheets: number;
  creep: number;
  duplex: boolean;
  sheet: SheetFormat;
  customW: number;
  customH: number;
  customName: string;
  orientation: SheetOrientation;
  margin: number;
  /** Each edge has a margin of its own. */
  marginEdges: boolean;
  marginTop: number;
  marginRight: number;
  marginBottom: number;
  marginLeft: number;
  gutterX: number;
  gutterY: number;
  sheetGutterX: number;
  sheetGutterY: number;
  ratioX: number;
  ratioY: number;
  autoSheet: boolean;
  fit: Imposed<'scaling'>;
  autoRotate: boolean;
  borders: boolean;
  cropMarks: Imposed<'cropMarks'>;
  innerMarks: boolean;
  registrationMarks: boolean;
  registrationStyle: Imposed<'registrationStyle'>;
  bleed: boolean;
  description: boolean;
  faceOrder: Imposed<'faceOrder'>;
  flipBack: boolean;
  /** Of one page on each sheet, as are `noMargins` and `sheetOrientation`. */
  scaling: NonNullable<PrintLayout['scaling']> | 'poster';
  reverse: boolean;
  noMargins: boolean;
  sheetOrientation: SheetOrientation;
  posterScale: number;
  posterOverlap: number;
  posterMarks: boolean;
  repeatMode: Imposed<'repeatMode'>;
  colorBars: boolean;
  bookletPrint: 'duplex' | Imposed<'bookletPrint'>;
  bookletGutter: number;
}

export const DEFAULTS: Readonly<PrintLayoutSettings> = {
  dpi: 150,
  comments: true,
  fieldsOnly: false,
  layout: 'single',
  perSheet: 2,
  columns: 2,
  rows: 2,
  poses: 2,
  binding: 'saddle',
  sheetsPerSignature: 4,
  foldBinding: 'perfect',
  foldSheets: 1,
  creep: 0,
  duplex: false,
  sheet: 'A4',
  customW: 210,
  customH: 297,
  customName: '',
  orientation: 'auto',
  margin: 6,
  marginEdges: false,
  marginTop: 6,
  marginRight: 6,
  marginBottom: 6,
  marginLeft: 6,
  gutterX: 3,
  gutterY: 3,
  sheetGutterX: 0,
  sheetGutterY: 0,
  ratioX: 100,
  ratioY: 100,
  autoSheet: false,
  fit: 'fit',
  autoRotate: false,
  borders: false,
  cropMarks: 'none',
  innerMarks: false,
  registrationMarks: false,
  registrationStyle: 'circle',
  bleed: false,
  description: false,
  faceOrder: 'interleaved',
  flipBack: false,
  scaling: 'actual',
  reverse: false,
  noMargins: false,
  sheetOrientation: 'auto',
  posterScale: 200,
  posterOverlap: 10,
  posterMarks: true,
  repeatMode: 'simple',
  colorBars: false,
  bookletPrint: 'duplex',
  bookletGutter: 0,
};

/**
 * How many sheets come out and what stands on them is chosen for one document, and ends with it: many people print the
 * next one with Ctrl+P and Enter, without a look. All else is the user's own, and is stored: his paper, the quality, and
 * how he likes a booklet or a poster the next time that he asks for one.
 */
export function ofDocument({ layout, sheetOrientation, fieldsOnly, scaling }: PrintLayoutSettings) {
  return { layout, sheetOrientation, fieldsOnly, ...(scaling === 'poster' && { scaling }) };
}

/** What is stored. In place of a poster it keeps the scaling that the user had `before`. */
export const ofUser = (settings: PrintLayoutSettings, before = DEFAULTS): PrintLayoutSettings => ({
  ...settings,
  ...ofDocument(DEFAULTS),
  ...(settings.scaling === 'poster' && { scaling: before.scaling }),
});

export const PAGES_PER_SHEET = [2, 4, 6, 9, 16] as const;

/** The limits of the dialog's fields. A number that has a step is whole. */
export const BOUNDS = {
  columns: { min: 1, max: 12, step: 1 },
  rows: { min: 1, max: 12, step: 1 },
  sheetsPerSignature: { min: 1, max: 16, step: 1 },
  foldSheets: { min: 1, max: 16, step: 1 },
  creep: { min: 0, max: 10 },
  customW: { min: 50, max: 2000 },
  customH: { min: 50, max: 2000 },
  margin: { min: 0, max: 50 },
  marginTop: { min: 0, max: 100 },
  marginRight: { min: 0, max: 100 },
  marginBottom: { min: 0, max: 100 },
  marginLeft: { min: 0, max: 100 },
  gutterX: { min: 0, max: 50 },
  gutterY: { min: 0, max: 50 },
  sheetGutterX: { min: 0, max: 100 },
  sheetGutterY: { min: 0, max: 100 },
  ratioX: { min: 10, max: 400 },
  ratioY: { min: 10, max: 400 },
  // Below 100 a large plan comes onto a few small sheets.
  posterScale: { min: 10, max: 1000, step: 10 },
  posterOverlap: { min: 0, max: 50 },
  bookletGutter: { min: 0, max: 50 },
} as const;

const ORIENTATIONS: readonly SheetOrientation[] = ['auto', 'portrait', 'landscape'];
const BINDINGS: readonly PrintLayoutSettings['binding'][] = ['saddle', 'perfect'];

const CHOICES: { [Key in keyof PrintLayoutSettings]?: readonly PrintLayoutSettings[Key][] } = {
  dpi: [150, 300],
  layout: ['single', 'nup', 'booklet', 'repeat', 'cutStack'],
  perSheet: [...PAGES_PER_SHEET, 0],
  poses: [2, 4, 8],
  binding: BINDINGS,
  foldBinding: BINDINGS,
  sheet: Object.keys(SHEET_LABELS) as SheetFormat[],
  orientation: ORIENTATIONS,
  fit: ['fit', 'actual'],
  cropMarks: ['none', 'simple', 'double'],
  registrationStyle: ['circle', 'cross', 'target', 'star'],
  faceOrder: ['interleaved', 'frontsFirst', 'frontsFirstReversed'],
  scaling: ['actual', 'fit', 'shrink', 'poster'],
  sheetOrientation: ORIENTATIONS,
  repeatMode: ['simple', 'duplex', 'duplexTumble', 'turn', 'tumble'],
  bookletPrint: ['duplex', 'duplexTumble', 'turn', 'tumble'],
};

const checks = Object.fromEntries<Check>([
  ...Object.entries(CHOICES).map(([key, values]) => [key, oneOf(values)] as const),
  ...Object.entries(BOUNDS).map(([key, bounds]) => {
    const isWithin = between(bounds.min, bounds.max);
    const isWhole = 'step' in bounds;
    return [key, (value: unknown) => isWithin(value) && (!isWhole || Number.isInteger(value))] as const;
  }),
]);

/** Stored or imported ones: what is missing, or what the dialog could not have set, takes its default. */
export const readLayoutSettings = (stored: unknown) => readFields<PrintLayoutSettings>(stored, DEFAULTS, checks);
