import { byText } from '../../../shared/byText';
import { french, t } from '../../i18n';
import type { OcrLanguage } from '../ocrChoice';

/** The language is found out, page by page. */
export const AUTO_LANGUAGE: OcrLanguage = 'auto';

export const DEFAULT_LANGUAGE: OcrLanguage = 'fra';

/** The languages that come with the program. */
export const BUNDLED_OCR_LANGUAGES: readonly string[] = [
  'fra',
  'eng',
  'deu',
  'spa',
  'ita',
  'por',
  'nld',
  'chi_sim',
  'chi_tra',
  'jpn',
  'kor',
];

const LATIN = {
  fra: french('Français'),
  eng: french('Anglais'),
  deu: french('Allemand'),
  spa: french('Espagnol'),
  ita: french('Italien'),
  por: french('Portugais'),
  nld: french('Néerlandais'),
  pol: french('Polonais'),
  ron: french('Roumain'),
  ces: french('Tchèque'),
  slk: french('Slovaque'),
  slv: french('Slovène'),
  hrv: french('Croate'),
  bos: french('Bosnien'),
  tur: french('Turc'),
  hun: french('Hongrois'),
  fin: french('Finnois'),
  est: french('Estonien'),
  lav: french('Letton'),
  lit: french('Lituanien'),
  swe: french('Suédois'),
  dan: french('Danois'),
  nor: french('Norvégien'),
  isl: french('Islandais'),
  cat: french('Catalan'),
  eus: french('Basque'),
  glg: french('Galicien'),
  oci: french('Occitan'),
  bre: french('Breton'),
  cos: french('Corse'),
  ltz: french('Luxembourgeois'),
  gle: french('Irlandais'),
  cym: french('Gallois'),
  mlt: french('Maltais'),
  sqi: french('Albanais'),
  lat: french('Latin'),
  vie: french('Vietnamien'),
};

const OTHER_SCRIPTS = {
  chi_sim: french('Chinois simplifié'),
  chi_tra: french('Chinois traditionnel'),
  jpn: french('Japonais'),
  kor: french('Coréen'),
  srp: french('Serbe'),
  bul: french('Bulgare'),
  rus: french('Russe'),
  ukr: french('Ukrainien'),
  ell: french('Grec'),
  mkd: french('Macédonien'),
  ara: french('Arabe'),
  heb: french('Hébreu'),
  fas: french('Persan'),
  hin: french('Hindi'),
  tha: french('Thaï'),
};

const NAMES: ReadonlyMap<string, string> = new Map(Object.entries({ ...LATIN, ...OTHER_SCRIPTS }));

const DOCUMENT_LANGUAGES: ReadonlyMap<string, string> = new Map([
  ['eng', 'en-GB'],
  ['deu', 'de-DE'],
  ['spa', 'es-ES'],
  ['ita', 'it-IT'],
  ['por', 'pt-PT'],
  ['nld', 'nl-NL'],
  ['chi_sim', 'zh-CN'],
  ['chi_tra', 'zh-TW'],
  ['jpn', 'ja-JP'],
  ['kor', 'ko-KR'],
]);

/** "osd" and "equ" are files of Tesseract too, but no languages. */
export const isOcrCode = (code: string) => /^[a-z]{3}(?:_[a-z]+)*$/.test(code) && code !== 'osd' && code !== 'equ';

export function isOcrLanguage(value: unknown): value is OcrLanguage {
  if (typeof value !== 'string') return false;
  const codes = value.split('+');
  return value === AUTO_LANGUAGE || (codes.every(isOcrCode) && new Set(codes).size === codes.length);
}

/** None for automatic detection. */
export const ocrCodes = (language: OcrLanguage) => language.split('+').filter(isOcrCode);

/** Whether the French dictionary can judge the words. */
export const usesFrench = (language: OcrLanguage) =>
  language === AUTO_LANGUAGE || ocrCodes(language).includes(DEFAULT_LANGUAGE);

export const isLatinOcrCode = (code: string) => Object.hasOwn(LATIN, code);

export const ocrLanguageName = (code: string) => t(NAMES.get(code) ?? code);

export function ocrLanguageLabel(language: OcrLanguage) {
  if (language === AUTO_LANGUAGE) return t('Détection automatique');
  if (language === 'fra+eng') return t('Français + anglais');
  return ocrCodes(language).map(ocrLanguageName).join(' + ');
}

/** The language that a document read in this one is said to be in. */
export const ocrDocumentLanguage = (language: OcrLanguage) =>
  DOCUMENT_LANGUAGES.get(language.split('+')[0] ?? '') ?? 'fr-FR';

/** The languages that come with the program, then the added ones by their names. */
export function availableOcrCodes(added: readonly string[]): readonly string[] {
  const others = new Set(added.filter(code => isOcrCode(code) && !BUNDLED_OCR_LANGUAGES.includes(code)));
  return [...BUNDLED_OCR_LANGUAGES, ...[...others].sort((a, b) => byText(ocrLanguageName(a), ocrLanguageName(b)))];
}

export const missingOcrCodes = (language: OcrLanguage, available: readonly string[]) =>
  ocrCodes(language).filter(code => !available.includes(code));

/** Whether a script puts no spaces between words. */
export const writesWithoutSpaces = (language: OcrLanguage) =>
  ocrCodes(language).some(code => /^(?:chi_sim|chi_tra|jpn)/.test(code));
