import { readFields } from '../../../shared/json';
import { defineSlice } from '../../window/slices';
import { readStoredJson, writeStoredJson } from '../storage/storage';
import { DEFAULT_READING, READING_CHECKS, type ReadingChoice, stopPagesOf } from './reading';

/** How documents become RTF and WordPerfect files. */
export interface WordPerfectSettings extends ReadingChoice {
  /** Tables, colours, lists and headers too, and not the text alone. */
  rich: boolean;
  /** Of a rich RTF document. */
  images: boolean;
  /** In its own program, once it is written. */
  open: boolean;
}

const KEY = 'ostrel.conversion.wordperfect.reglages';
const DEFAULTS: WordPerfectSettings = { ...DEFAULT_READING, scanned: 'image', rich: false, images: true, open: false };

export function loadWordPerfectSettings(): WordPerfectSettings {
  const settings = readFields(readStoredJson(KEY), DEFAULTS, READING_CHECKS);
  return { ...settings, stopPages: stopPagesOf(settings.stopPages) };
}

export const saveWordPerfectSettings = (settings: WordPerfectSettings) => writeStoredJson(KEY, settings);

/** What its dialog is open for: a file whose type is chosen with its place, an RTF file, or the settings alone. */
export const wordPerfectUi = defineSlice({ open: null as 'wordPerfect' | 'rtf' | 'settings' | null });
