import type { OcrDetection } from './ocrDetection';

/** "auto", or codes of languages joined by "+", the main one first. */
export type OcrLanguage = string;

/** What is asked of a recognition; the last one gives the defaults of the next. */
export interface OcrChoice {
  /** The pages without text, all, or the selected ones. */
  scope: 'textless' | 'all' | 'selection';
  /** Of pages that have text, only the pictures are read; or the page becomes its picture, and is read anew. */
  existing?: 'images' | 'replace';
  language: OcrLanguage;
  detection?: OcrDetection;
  /** Pages that lie on their side or upside down are turned. */
  autoOrient: boolean;
  /** Pages that lie askew are read as if they were straight; with `straighten` their picture changes too. */
  deskew: boolean;
  straighten?: boolean;
  /** Dark edges and specks are taken out of the picture. */
  clean?: boolean;
  /** What can't be read becomes "~", instead of nothing. */
  reject: boolean;
  /** Doubtful words are shown afterwards. */
  verify: boolean;
  /** Words that French doesn't know are doubtful too, where French is read. */
  dictionary?: boolean;
}
