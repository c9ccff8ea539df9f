import { DEFAULT_LANGUAGE, isOcrLanguage } from '../../../core/ocr/languages/ocrLanguages';
import type { OcrChoice, OcrLanguage } from '../../../core/ocr/ocrChoice';
import { normalizeDetection } from '../../../core/ocr/ocrDetection';
import { isRecord, oneOf, readFields } from '../../../shared/json';
import type { AppWindow } from '../../window/appWindow';
import { defineSlice, storedSlice } from '../../window/slices';
import { readStoredJson, writeStoredJson } from '../storage/storage';

const KEY = 'quorvin-pdf.ocrOptions';

const DEFAULTS: Required<Omit<OcrChoice, 'language' | 'detection'>> = {
  scope: 'textless',
  existing: 'images',
  autoOrient: true,
  deskew: true,
  straighten: false,
  clean: false,
  reject: false,
  verify: true,
  dictionary: true,
};

const readStoredChoice = () => {
  const stored = readStoredJson(KEY);
  return isRecord(stored) ? stored : {};
};

/** The one of the last choice. */
export function loadOcrLanguage(): OcrLanguage {
  const { language } = readStoredChoice();
  return isOcrLanguage(language) ? language : DEFAULT_LANGUAGE;
}

/** What was last asked of a recognition, for this language. */
export function loadOcrChoice(language: OcrLanguage): OcrChoice {
  const stored = readStoredChoice();
  const checks = { scope: oneOf(['textless', 'all']), existing: oneOf(['images', 'replace']) };
  return { ...readFields(stored, DEFAULTS, checks), detection: normalizeDetection(stored.detection), language };
}

/** The next document has no selected pages. Other versions of the program may keep more in the same record. */
export const saveOcrChoice = (choice: OcrChoice) =>
  writeStoredJson(KEY, {
    ...readStoredChoice(),
    ...choice,
    scope: choice.scope === 'selection' ? 'textless' : choice.scope,
  });

/** The language in which this window reads scans. Others keep theirs: only a choice that is carried out is stored. */
export const ocrLanguage = storedSlice(
  () => ({ language: loadOcrLanguage() }),
  () => {},
);

/** What the open dialog does with its choice; null while it is closed. */
export const ocrDialog = defineSlice({ run: null as ((choice: OcrChoice) => unknown) | null });

/** Lets the user choose pages, language and the rest of a recognition, which `run` then carries out. */
export const askOcrChoice = (app: AppWindow, run: (choice: OcrChoice) => unknown) => app.set(ocrDialog, { run });
