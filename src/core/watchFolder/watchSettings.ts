import { compact } from '../../shared/compact';
import { isRecord, textOrNone } from '../../shared/json';
import { flag, nameIn, text } from '../document/soundValues';
import { PDFA_LEVELS, type PdfALevel, PRINT_STANDARDS, type PrintStandard } from '../metadata/standard';
import type { OcrLanguage } from '../ocr/ocrChoice';
import type { ColorProfileChoice } from '../standards/colors/colorProfileChoice';
import { readColorProfile } from '../standards/colors/readColorProfile';
import { WATCH_OUTPUTS, type WatchOutput } from './watchOutputs';
import { WATCH_SOURCES, type WatchSource } from './watchSources';

/** What is absent is as usual: a usual value is never there. */
export interface WatchSettings {
  enabled: boolean;
  /** Paths of folders; empty for none. */
  input: string;
  output: string;
  subfolders?: true;
  /** "all" when absent. */
  source?: Exclude<WatchSource, 'all'>;
  /** "pdf" when absent. */
  format?: Exclude<WatchOutput, 'pdf'>;
  /** Of a creation profile. Without it, that of the next creations counts. */
  profileId?: string;
  /** "2b" when absent. */
  pdfaLevel?: PdfALevel;
  /** "X-4" when absent. */
  standard?: PrintStandard;
  ocr?: OcrLanguage;
  colorProfile?: ColorProfileChoice;
  web?: true;
  removeTags?: true;
  grayscale?: true;
  /** An icon near the clock while the folder is watched. */
  tray?: true;
  /** The log keeps failures only. */
  clearSuccess?: true;
  /** Of a batch sequence, which takes the place of the format and its options. */
  sequenceId?: string;
  /** Files that are worked on at a time; one when absent. */
  processes?: 2 | 3 | 4;
}

const MOST_PROCESSES = 4;

/** From any stored value. */
export function normalizeWatchSettings(stored: unknown): WatchSettings {
  const fields = isRecord(stored) ? stored : {};
  const { pdfaLevel, standard } = fields;
  return compact<WatchSettings>({
    enabled: fields.enabled === true,
    input: text(fields.input),
    output: text(fields.output),
    subfolders: flag(fields.subfolders),
    source: nameIn(WATCH_SOURCES, fields.source, 'all'),
    format: nameIn(WATCH_OUTPUTS, fields.format, 'pdf'),
    profileId: textOrNone(fields.profileId),
    pdfaLevel: PDFA_LEVELS.find(level => level === pdfaLevel),
    standard: PRINT_STANDARDS.find(id => id === standard),
    ocr: textOrNone(fields.ocr),
    colorProfile: readColorProfile(fields.colorProfile) ?? undefined,
    web: flag(fields.web),
    removeTags: flag(fields.removeTags),
    grayscale: flag(fields.grayscale),
    tray: flag(fields.tray),
    clearSuccess: flag(fields.clearSuccess),
    sequenceId: textOrNone(fields.sequenceId),
    processes: processesOf(Number(fields.processes)),
  });
}

const processesOf = (count: number) =>
  Number.isInteger(count) && count > 1 ? (Math.min(count, MOST_PROCESSES) as 2 | 3 | 4) : undefined;

/** Whether the watch is on, and has both its folders. */
export const isWatching = ({ enabled, input, output }: WatchSettings) => enabled && !!input && !!output;
