import { t } from '../../../i18n';
import { readXmp } from '../../../metadata/readXmp';
import { annotations } from '../../../pdf/annotations';
import { dictAt, entryAt, textAt } from '../../../pdf/objects';
import type { PDFDocument } from '../../../pdf/pdflib';
import { drawingsOf } from '../../inspection/drawings';
import type { Inspection } from '../../inspection/inspection';
import { saysAny, tagsOf } from '../../inspection/tags';
import { type Rule, rulesOf } from '../rule';

/** "fr", "pt-BR" (RFC 3066). */
const LANGUAGE = /^[a-z]{1,8}(-[a-z0-9]{1,8})*$/i;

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
    isKept: language => LANGUAGE.test(language),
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
