import { spokenIn } from '../accessibility/spokenLanguage';
import { t } from '../i18n';
import { TOLD_LANGUAGES } from '../ocr/languages/languageOfText';
import { ocrDocumentLanguage, ocrLanguageName } from '../ocr/languages/ocrLanguages';
import { textAt } from '../pdf/objects';
import type { PDFDocument } from '../pdf/pdflib';
import type { CheckResult } from './checkResult';
import { line } from './line';

const primary = (language: string) => language.split('-')[0]?.toLowerCase();

/** What the document says of its language, and what its text does. */
export function languageLine(doc: PDFDocument): CheckResult {
  const lang = textAt(doc.catalog, 'Lang')?.trim();
  const spoken = spokenIn(doc.getPages());
  const language = spoken && ocrDocumentLanguage(spoken);
  if (!lang) {
    const detail = t('Langue non précisée : la synthèse vocale ne sait pas quelle prononciation employer.');
    return { ...line('language', 'fail', detail, 'language'), ...(language && { language }) };
  }
  const isKnown = TOLD_LANGUAGES.some(code => primary(ocrDocumentLanguage(code)) === primary(lang));
  if (!language || !isKnown || primary(language) === primary(lang))
    return line('language', 'ok', t('Langue déclarée : {lang}.', { lang }));
  const detail = t('Langue déclarée : {lang}, mais le texte semble être dans une autre : {name}.', {
    lang,
    name: ocrLanguageName(spoken),
  });
  return { ...line('language', 'warning', detail, 'language'), language };
}
