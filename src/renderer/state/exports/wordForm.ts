import { DEFAULT_LANGUAGE, isOcrLanguage } from '../../../core/ocr/languages/ocrLanguages';
import type { OcrLanguage } from '../../../core/ocr/ocrChoice';
import { oneOf, readFields } from '../../../shared/json';
import { readStoredJson, writeStoredJson } from '../storage/storage';

/** How pages become a Word file at their exact layout. */
export interface WordFormSettings {
  /** The form's fields can be filled in with Word. Otherwise their answers are drawn. */
  fields: boolean;
  /** Of the backgrounds. */
  dpi: 96 | 150 | 200 | 300;
  /** With `fields`: paper forms get theirs, named by their labels in this language. */
  detect: boolean;
  language: OcrLanguage;
}

const KEY = 'ostrel.formulaireWord';

const DEFAULTS: WordFormSettings = { fields: true, dpi: 150, detect: false, language: DEFAULT_LANGUAGE };

export const loadWordFormSettings = (): WordFormSettings =>
  readFields(readStoredJson(KEY), DEFAULTS, { dpi: oneOf([96, 150, 200, 300]), language: isOcrLanguage });

export const saveWordFormSettings = (settings: WordFormSettings) => writeStoredJson(KEY, settings);
