import type { ColorMode } from '../../../core/images/pixelColors';
import { oneOf } from '../../../shared/json';
import { writeStoredJson } from '../storage/storage';
import { DEFAULT_READING, type ReadingChoice, readExportSettings } from './reading';

/** For the export as a Word document, and as plain text. */
export interface WordExportSettings extends ReadingChoice {
  images: boolean;
  /** Of the file, afterwards. */
  open: boolean;
  encoding: 'utf8' | 'ansi';
  /** Plain text: without the headers and footers that pages repeat. */
  stripEdges: boolean;
  /** Text that can go on over the pages, or each thing at its place. */
  layout: 'flow' | 'exact';
  /** A document with numbered lines, whose printed numbers become those of Word, or go. */
  legal: boolean;
  legalNumbers: 'word' | 'ignore';
  colors: ColorMode;
}

const KEY = 'quorvin-pdf.wordExport';

const DEFAULTS: WordExportSettings = {
  ...DEFAULT_READING,
  images: true,
  open: true,
  encoding: 'utf8',
  stripEdges: false,
  layout: 'flow',
  legal: false,
  legalNumbers: 'word',
  colors: 'color',
};

export const loadWordExportSettings = () =>
  readExportSettings(KEY, DEFAULTS, {
    encoding: oneOf(['utf8', 'ansi']),
    layout: oneOf(['flow', 'exact']),
    legalNumbers: oneOf(['word', 'ignore']),
    colors: oneOf(['color', 'gray', 'bw']),
  });

/** A text has no pictures. */
export function settingsFor(kind: 'word' | 'text'): WordExportSettings {
  const settings = loadWordExportSettings();
  return kind === 'text' && settings.scanned === 'image' ? { ...settings, scanned: 'ocr' } : settings;
}

export const saveWordExportSettings = (settings: WordExportSettings) => writeStoredJson(KEY, settings);
