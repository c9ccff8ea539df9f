import {
  availableOcrCodes,
  DEFAULT_LANGUAGE,
  missingOcrCodes,
  ocrCodes,
  ocrLanguageName,
} from '../../../core/ocr/languages/ocrLanguages';
import type { OcrLanguage } from '../../../core/ocr/ocrChoice';
import { t } from '../../i18n';

/** The languages that the user has added, which the core keeps. */
export interface OcrLanguageFiles {
  /** The codes of the languages. */
  list(): Promise<string[]>;
}

let files: OcrLanguageFiles | undefined;
let available = availableOcrCodes([]);
const listeners = new Set<() => void>();

/** At the start of the page. */
export function setOcrLanguageFiles(ofPlatform: OcrLanguageFiles) {
  files = ofPlatform;
  return refreshOcrLanguages();
}

/** Another list after each change, and the same one until then. */
export const availableOcrLanguages = () => available;

/** Returns what ends the listening. */
export function onOcrLanguagesChange(listener: () => void) {
  listeners.add(listener);
  return () => void listeners.delete(listener);
}

/** Another tab may have added or removed some. */
export async function refreshOcrLanguages() {
  available = availableOcrCodes((await files?.list().catch(() => [])) ?? []);
  for (const listener of listeners) listener();
}

/** What to read a language value with, unless it is automatic; it fails when the file of one is missing. */
export async function codesOf(language: OcrLanguage): Promise<string[]> {
  const codes = ocrCodes(language);
  if (!codes.length) return [DEFAULT_LANGUAGE];
  if (missingOcrCodes(language, available).length) await refreshOcrLanguages();
  const missing = missingOcrCodes(language, available);
  if (missing.length) {
    const names = missing.map(ocrLanguageName).join(', ');
    throw new Error(
      t('Langue de reconnaissance absente : {names}. Ajoutez son fichier dans Fichier › Options › Conversion et OCR.', {
        names,
      }),
    );
  }
  return codes;
}
