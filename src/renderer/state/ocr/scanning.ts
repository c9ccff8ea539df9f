import { normalizeScannerSettings, type ScannerSettings } from '../../../core/scanning/scannerSettings';
import { isRecord, oneOf, readFields } from '../../../shared/json';
import { shelf } from '../storage/shelf';
import { readStoredJson, writeStoredJson } from '../storage/storage';

/** A scanner that the user has given a name. */
export interface SavedScanner {
  driver: 'wia' | 'twain';
  /** As the system or its driver calls it; with the driver it says which one it is. */
  source: string;
  label: string;
  /** The scanner has a feeder, for which it is mostly used. */
  feeder?: boolean;
}

const MARK_KINDS = ['highlight', 'underline', 'strikeout', 'redact'] as const;

/** What to mark in the text of the new pages. */
export interface ScanMarks {
  kind: (typeof MARK_KINDS)[number];
  /** Words and phrases, between semicolons. */
  terms: string;
  /** Ids of the patterns of the search. */
  patterns: string[];
  /** Between semicolons. */
  masks: string;
}

const RESULTS = ['editable', 'searchable', 'mrc', 'image'] as const;
export type ScanOutcome = (typeof RESULTS)[number];

/** How pages are scanned, and what becomes of them. */
export interface ScanSettings {
  /** The open document, after its selected pages, or a new one. */
  target: 'append' | 'new';
  /** What older versions stored in place of `result`. */
  ocr: boolean;
  result?: ScanOutcome;
  /** Sheets of A4, or pages as large as what was scanned. */
  pageSize: 'a4' | 'fit';
  scanner?: SavedScanner;
  /** Without the system's dialog, by `scannerSettings`. */
  retained?: boolean;
  scannerSettings?: ScannerSettings;
  /** Through the system's dialog page by page, or all that is in the feeder. */
  source?: 'dialog' | 'feeder';
  marks?: ScanMarks;
}

const DEFAULTS = { target: 'append', ocr: true, pageSize: 'a4' } satisfies ScanSettings as ScanSettings;
const CHECKS = { target: oneOf(['append', 'new']), pageSize: oneOf(['a4', 'fit']) };

export const scanResultOf = ({ result, ocr }: ScanSettings): ScanOutcome => result ?? (ocr ? 'searchable' : 'image');

const SETTINGS = 'ostrel.numerisation';

export function loadScanSettings(): ScanSettings {
  const stored = readStoredJson(SETTINGS);
  const { result, scanner, retained, scannerSettings, source, marks } = isRecord(stored) ? stored : {};
  const outcome = RESULTS.find(known => known === result);
  return {
    ...readFields(stored, DEFAULTS, CHECKS),
    ...(outcome && { result: outcome }),
    ...(isScanner(scanner) && { scanner }),
    ...(retained === true && { retained }),
    ...(isRecord(scannerSettings) && { scannerSettings: normalizeScannerSettings(scannerSettings) }),
    ...(source === 'feeder' && { source }),
    ...(isRecord(marks) && { marks: readMarks(marks) }),
  };
}

export const saveScanSettings = (settings: ScanSettings) => writeStoredJson(SETTINGS, settings);

export const NO_MARKS: ScanMarks = { kind: 'highlight', terms: '', patterns: [], masks: '' };

function readMarks(stored: Record<string, unknown>): ScanMarks {
  const { patterns, ...words } = NO_MARKS;
  const known = Array.isArray(stored.patterns) ? stored.patterns : patterns;
  return {
    ...readFields(stored, words, { kind: oneOf(MARK_KINDS) }),
    patterns: known.filter(id => typeof id === 'string'),
  };
}

const isScanner = (stored: unknown): stored is SavedScanner =>
  isRecord(stored) &&
  (stored.driver === 'wia' || stored.driver === 'twain') &&
  typeof stored.label === 'string' &&
  typeof stored.source === 'string';

/** In the order in which they were saved. */
export const {
  load: loadScanners,
  useEntries: useScanners,
  change: changeScanners,
} = shelf('ostrel.scanners', stored => (isScanner(stored) ? stored : undefined));

export const isSameScanner = (one: SavedScanner, other: SavedScanner | undefined) =>
  one.driver === other?.driver && one.source === other.source;
