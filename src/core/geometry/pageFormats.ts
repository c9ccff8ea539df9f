import { french } from '../i18n';
import type { Guide } from '../viewer/viewAids';
import type { Size } from './geometry';
import { convertLength } from './lengths';

type Sides = readonly [width: number, height: number];

/** Upright, in points. */
export const PAGE_FORMAT_SIZES = {
  A3: [841.89, 1190.55],
  A4: [595.28, 841.89],
  A5: [419.53, 595.28],
  Letter: [612, 792],
  Legal: [612, 1008],
} as const satisfies Record<string, Sides>;

export const PAGE_FORMAT_LABELS = {
  current: french('Celui de la page courante'),
  A3: 'A3',
  A4: 'A4',
  A5: 'A5',
  Letter: french('Lettre US'),
  Legal: french('Légal US'),
  custom: french('Personnalisé…'),
};

export type PageFormat = keyof typeof PAGE_FORMAT_LABELS;
export type Orientation = 'portrait' | 'landscape';
export type Placement = 'after' | 'before' | 'start' | 'end';
export type Margins = Readonly<Record<'top' | 'right' | 'bottom' | 'left', number>>;

export const LEAST_SIDE_MM = 20;

const points = (millimetres: number) => convertLength(millimetres, 'mm', 'pt');

/** The page that is taken as a model keeps its orientation. */
export function newPageSize(
  format: PageFormat,
  orientation: Orientation,
  { current, customMm = [210, 297] }: { current?: Size; customMm?: Sides } = {},
): Sides {
  if (format === 'current') return current ? [current.width, current.height] : PAGE_FORMAT_SIZES.A4;
  const sides =
    format === 'custom' ? customMm.map(side => points(Math.max(side, LEAST_SIDE_MM))) : PAGE_FORMAT_SIZES[format];
  const [shorter, longer] = [Math.min(...sides), Math.max(...sides)];
  return orientation === 'landscape' ? [longer, shorter] : [shorter, longer];
}

/** Of the page before which the new ones go. Without a selection, the current page stands for it. */
export function insertionIndex(placement: Placement, selected: readonly number[], pageCount: number, current: number) {
  if (placement === 'start' || placement === 'end') return placement === 'start' ? 0 : pageCount;
  const around = selected.length ? selected : [current];
  return placement === 'before' ? Math.max(Math.min(...around), 0) : Math.min(Math.max(...around) + 1, pageCount);
}

export function marginGuides([width, height]: Sides, marginsMm: Margins): Omit<Guide, 'id'>[] {
  const margin = (side: keyof Margins) => points(Math.max(marginsMm[side], 0));
  return [
    { axis: 'h', pos: margin('top') },
    { axis: 'h', pos: height - margin('bottom') },
    { axis: 'v', pos: margin('left') },
    { axis: 'v', pos: width - margin('right') },
  ];
}
