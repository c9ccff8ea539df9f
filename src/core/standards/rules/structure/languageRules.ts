import { t } from '../../../i18n';
import { readXmp } from '../../../metadata/readXmp';
import { familyOf, type Standard } from '../../../metadata/standard';
import { annotations } from '../../../pdf/annotations';
import { dictAt, entryAt, setEntry, textAt } from '../../../pdf/objects';
import type { PDFDocument } from '../../../pdf/pdflib';
import { textString } from '../../../pdf/textString';
import { drawingsOf } from '../../inspection/drawings';
import type { Inspection } from '../../inspection/inspection';
import { saysAny, tagsOf } from '../../inspection/tags';
import { type Rule, rulesOf } from '../rule';

/** "fr", "pt-BR" (RFC 3066). After a language, two signs are a country, and none has digits. */
const LANGUAGE = /^[a-z]{1,8}(-([a-z]{2}|[a-z0-9]|[a-z0-9]{3,8})(-[a-z0-9]{1,8})*)?$/i;
/** PDF 1.4 goes by an older text, which knows no digits at all (RFC 1766). */
const OLDER_LANGUAGE = /^[a-z]{1,8}(-[a-z]{1,8})*$/i;

const isLanguage = (language: string, standard: Standard) =>
  (familyOf(standard) === 'A-1' ? OLDER_LANGUAGE : LANGUAGE).test(language);

/** "fr" for "fr_FR.UTF-8": the most of it that is a language. */
function nearestLanguage(written: string, standard: Standard): string | undefined {
  const [first = ''] = written.trim().split(/[.@,;/ ]/);
  const parts = first.split(/[-_]/);
  while (parts.length > 0 && !isLanguage(parts.join('-'), standard)) parts.pop();
  return parts.join('-') || undefined;
}

/** All languages that the document, its tags and its content name, each once. */
function namedLanguages(seen: Inspection): Set<string> {
  const inContent = [...seen.once(drawingsOf).marks.contents.values()].flatMap(({ marks }) => marks);
  const written = [
    textAt(seen.doc.catalog, 'Lang'),
    ...seen.once(tagsOf).all.map(({ element }) => textAt(element, 'Lang')),
    ...inContent.map(({ language }) => language),
  ];
  return new Set(written.filter(language => language !== undefined));
}

const languages: readonly Rule<string>[] = [
  {
    line: 'language',
    asked: { 'A-1': '6.8.4', 'A-2': '6.7.4', 'A-3': '6.7.4', 'UA-1': '7.2' },
    from: 'a',
    isKept: (language, _seen, standard) => isLanguage(language, standard),
    // What pages say between their texts stays.
    mend(language, seen, standard) {
      const nearest = nearestLanguage(language, standard);
      for (const dict of [seen.doc.catalog, ...seen.once(tagsOf).all.map(({ element }) => element)]) {
        if (textAt(dict, 'Lang') === language) setEntry(dict, 'Lang', nearest && textString(nearest));
      }
      return true;
    },
    nameOf: language => `« ${language} »`,
    says: names =>
      t('Langue inconnue : {names}. Un code tel que fr ou fr-FR est attendu.', { names: names.join(', ') }),
  },
];

/** The metadata may have it in a language that they name, or only in the usual one. */
function hasSilentTitle(doc: PDFDocument) {
  const named = Array.from(readXmp(doc)?.matchAll(/xml:lang=["']([^"']*)/g) ?? [], ([, language]) => language);
  return named.length > 0 && named.every(language => language === 'x-default');
}

/** What is read aloud though no language is known for it. */
function silentTexts(seen: Inspection): string[] {
  const { doc } = seen;
  if (entryAt(doc.catalog, 'Lang')) return [];
  const tags = seen.once(tagsOf);
  const isSilent = (dict: Parameters<typeof tags.ofObject.get>[0]) => !tags.ofObject.get(dict)?.hasLanguage;
  const found = doc
    .getPages()
    .flatMap(annotations)
    .filter(({ dict }) => isSilent(dict));
  return [
    tags.all.some(tag => !tag.hasLanguage && saysAny(tag, 'Alt', 'ActualText', 'E')) && t('textes de remplacement'),
    found.some(({ dict }) => !!textAt(dict, 'Contents')) && t('commentaires et liens'),
    found.some(({ dict }) => !!textAt(dict, 'TU')) && t('info-bulles des champs'),
    !!dictAt(dictAt(doc.catalog, 'Outlines'), 'First') && t('signets'),
    hasSilentTitle(doc) && t('titre'),
  ].filter(name => name !== false);
}

const texts: readonly Rule<string>[] = [
  {
    line: 'language',
    asked: { 'UA-1': '7.2' },
    isKept: () => false,
    nameOf: name => name,
    says: names => t('Langue non précisée pour : {names}.', { names: names.join(', ') }),
  },
];

export const languageRules = [rulesOf(namedLanguages, languages), rulesOf(silentTexts, texts)];
