import { writeStoredJson } from '../storage/storage';
import { DEFAULT_READING, type ReadingChoice, readExportSettings } from './reading';

/** How documents become RTF and WordPerfect files. */
export interface WordPerfectSettings extends ReadingChoice {
  /** With tables, colours, lists and headers. */
  rich: boolean;
  /** Of a rich RTF document. */
  images: boolean;
  /** Of the file, afterwards. */
  open: boolean;
}

const KEY = 'ostrel.conversion.wordperfect.reglages';
const DEFAULTS: WordPerfectSettings = { ...DEFAULT_READING, scanned: 'image', rich: false, images: true, open: false };

export const loadWordPerfectSettings = () => readExportSettings(KEY, DEFAULTS, {});

export const saveWordPerfectSettings = (settings: WordPerfectSettings) => writeStoredJson(KEY, settings);
