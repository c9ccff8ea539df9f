import {
  LEAST_SIDE_MM,
  type Margins,
  type Orientation,
  PAGE_FORMAT_LABELS,
  type PageFormat,
  type Placement,
} from '../../../core/geometry/pageFormats';
import { between, isRecord, oneOf, readFields } from '../../../shared/json';
import { defineSlice } from '../../window/slices';
import { readStoredJson, writeStoredJson } from '../storage/storage';

export const pagesUi = defineSlice({
  /** Blank pages are being chosen, for this document or as a new one. */
  newPages: null as 'insert' | 'document' | null,
  /** The ids of the pages whose deletion is being asked about. */
  deleting: null as ReadonlySet<string> | null,
  /** The id of the page whose properties are shown. */
  properties: null as string | null,
});

export interface NewPagesChoice {
  count: number;
  format: PageFormat;
  orientation: Orientation;
  customMm: readonly [width: number, height: number];
  placement: Placement;
  /** In millimetres. */
  margins: Margins;
  /** Of the texts that are written on the new pages. */
  family: string;
  /** In points. */
  size: number;
  /** The tool for texts is taken at once. */
  write: boolean;
}

const CHOICE = 'ostrel.nouvellesPages';

export const MOST_PAGES = 500;
export const MOST_SIDE_MM = 5000;
export const MOST_MARGIN_MM = 100;
export const TEXT_SIZES = { min: 4, max: 96 };

export function loadNewPagesChoice(): NewPagesChoice {
  const stored = readStoredJson(CHOICE);
  const { customMm, margins } = isRecord(stored) ? stored : { customMm: null, margins: null };
  const isSize =
    Array.isArray(customMm) && customMm.length === 2 && customMm.every(between(LEAST_SIDE_MM, MOST_SIDE_MM));
  const isMargin = between(0, MOST_MARGIN_MM);
  return {
    ...readFields<Omit<NewPagesChoice, 'customMm' | 'margins'>>(
      stored,
      {
        count: 1,
        format: 'current',
        orientation: 'portrait',
        placement: 'after',
        family: 'helvetica',
        size: 12,
        write: false,
      },
      {
        size: between(TEXT_SIZES.min, TEXT_SIZES.max),
        count: between(1, MOST_PAGES),
        format: oneOf(Object.keys(PAGE_FORMAT_LABELS)),
        orientation: oneOf(['landscape']),
        placement: oneOf(['before', 'start', 'end']),
      },
    ),
    customMm: isSize ? (customMm as [number, number]) : [210, 297],
    margins: readFields(
      margins,
      { top: 20, right: 20, bottom: 20, left: 20 },
      { top: isMargin, right: isMargin, bottom: isMargin, left: isMargin },
    ),
  };
}

export const saveNewPagesChoice = (choice: NewPagesChoice) => writeStoredJson(CHOICE, choice);
