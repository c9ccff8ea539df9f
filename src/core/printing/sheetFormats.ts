import type { Size } from '../geometry/geometry';
import { convertLength } from '../geometry/lengths';
import { french } from '../i18n';

type Sides = readonly [width: number, height: number];

/** Upright, in millimetres. */
export const SHEET_SIZES = {
  A0: [841, 1189],
  A1: [594, 841],
  A2: [420, 594],
  A3: [297, 420],
  A4: [210, 297],
  A5: [148, 210],
  SRA3: [320, 450],
  SRA4: [225, 320],
  B4: [250, 353],
  B5: [176, 250],
  Letter: [215.9, 279.4],
  Legal: [215.9, 355.6],
  Tabloid: [279.4, 431.8],
  Executive: [184.15, 266.7],
  Screen: [190.5, 338.67],
  Screen43: [190.5, 254],
} as const satisfies Record<string, Sides>;

export type SheetFormat = keyof typeof SHEET_SIZES | 'custom';

export interface SheetChoice {
  sheet: SheetFormat;
  /** In millimetres, for the format "custom". */
  customSize?: Sides;
}

export const SHEET_LABELS: Readonly<Record<SheetFormat, string>> = {
  A0: 'A0',
  A1: 'A1',
  A2: 'A2',
  A3: 'A3',
  A4: 'A4',
  A5: 'A5',
  SRA3: 'SRA3 (320 × 450)',
  SRA4: 'SRA4 (225 × 320)',
  B4: 'B4',
  B5: 'B5',
  Letter: french('Lettre US'),
  Legal: french('Légal US'),
  Tabloid: french('Tabloïde'),
  Executive: french('Exécutif US (184 × 267)'),
  Screen: french('Écran 16:9 (339 × 191)'),
  Screen43: french('Écran 4:3 (254 × 191)'),
  custom: french('Personnalisé…'),
};

export const mm = (millimetres: number) => convertLength(millimetres, 'mm', 'pt');

/** What most printers leave white. */
export const MARGIN = mm(6.35);

/** Upright, in points. A custom size without area counts as A4. */
export function sheetSize(format: SheetFormat, custom: Sides = SHEET_SIZES.A4): Sides {
  const sides = format !== 'custom' ? SHEET_SIZES[format] : custom.every(side => side > 0) ? custom : SHEET_SIZES.A4;
  return [mm(Math.min(...sides)), mm(Math.max(...sides))];
}

/** Upright or on its side, in points. */
export function orientedSheet({ sheet, customSize }: SheetChoice, landscape: boolean): Size {
  const [short, long] = sheetSize(sheet, customSize);
  return landscape ? { width: long, height: short } : { width: short, height: long };
}
