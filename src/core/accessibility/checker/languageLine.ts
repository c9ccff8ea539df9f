import { t } from '../../i18n';
import { detectLatinLanguages } from '../../ocr/languages/detectLanguage';
import { frequentWords } from '../../ocr/languages/frequentWords';
import { ocrDocumentLanguage, ocrLanguageName } from '../../ocr/languages/ocrLanguages';
import { textAt } from '../../pdf/objects';
import type { PDFDocument } from '../../pdf/pdflib';
import { plainLines } from '../../text/plainText';
import type { CheckResult } from './checkResult';
import { line } from './line';

/** The others are told apart from them, but not offered. */
const OFFERED = ['fra', 'eng', 'deu', 'spa', 'ita', 'por', 'nld'];
const PAGES_READ = 3;
/** In letters: what is shorter may be a name or a quotation. */
const SHORTEST = 200;

const primary = (language: string) => language.split('-')[0]?.toLowerCase();

/** The language of the first pages, where they are plainly in one. */
function languageOfText(doc: PDFDocument): string | undefined {
  const text = doc.getPages().slice(0, PAGES_READ).flatMap(plainLines).join('\n');
  const [found, another] = text.length < SHORTEST ? [] : detectLatinLanguages(text, [...frequentWords.keys()]);
  return found && !another && OFFERED.includes(found) ? found : undefined;
}

/** What the document says of its language, and what its text does. */
export function languageLine(doc: PDFDocument): CheckResult {
  const lang = textAt(doc.catalog, 'Lang')?.trim();
  const spoken = languageOfText(doc);
  const language = spoken && ocrDocumentLanguage(spoken);
  if (!lang) {
    const detail = t('Langue non précisée : la synthèse vocale ne sait pas quelle prononciation employer.');
    return { ...line('language', 'fail', detail, 'language'), ...(language && { language }) };
  }
  const isKnown = OFFERED.some(code => primary(ocrDocumentLanguage(code)) === primary(lang));
  if (!language || !isKnown || primary(language) === primary(lang))
    return line('language', 'ok', t('Langue déclarée : {lang}.', { lang }));
  const detail = t('Langue déclarée : {lang}, mais le texte semble être dans une autre : {name}.', {
    lang,
    name: ocrLanguageName(spoken),
  });
  return { ...line('language', 'warning', detail, 'language'), language };
}
