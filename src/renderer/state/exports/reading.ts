import { DEFAULT_LANGUAGE, isOcrLanguage } from '../../../core/ocr/languages/ocrLanguages';
import type { OcrLanguage } from '../../../core/ocr/ocrChoice';
import { clamp } from '../../../shared/clamp';
import { type Check, oneOf, readFields } from '../../../shared/json';
import type { ScannedChoice } from '../ocr/prepareScanned';
import { readStoredJson } from '../storage/storage';

/** How an export reads the pages. The document stays as it is. */
export interface ReadingChoice {
  /** What becomes of pages without text. */
  scanned: ScannedChoice;
  language: OcrLanguage;
  /** How many first pages are looked at, to stop before a scan. */
  stopPages: number;
  /** Every page is read from its picture, whatever text it has. */
  forceOcr: boolean;
}

export const DEFAULT_READING: ReadingChoice = {
  scanned: 'ocr',
  language: DEFAULT_LANGUAGE,
  stopPages: 3,
  forceOcr: false,
};

const READING_CHECKS: Partial<Record<keyof ReadingChoice, Check>> = {
  scanned: oneOf(['ocr', 'image', 'skip', 'stop'] satisfies ScannedChoice[]),
  language: isOcrLanguage,
};

export const stopPagesOf = (value: unknown) =>
  typeof value === 'number' && Number.isFinite(value) ? clamp(Math.round(value), 1, 10) : DEFAULT_READING.stopPages;

/** The settings of an export, as they are stored. */
export function readExportSettings<Settings extends ReadingChoice>(
  key: string,
  defaults: Settings,
  checks: { [Name in keyof Settings]?: Check },
): Settings {
  const settings = readFields(readStoredJson(key), defaults, { ...READING_CHECKS, ...checks });
  return { ...settings, stopPages: stopPagesOf(settings.stopPages) };
}
