/*
 * Checks for PDF/UA-1 what the pages draw: whether it is tagged or marked as decoration, whether
 * the language of its text is known, and whether reused drawings can be read in one place. One
 * rule set takes numbered pages as subjects, the other the form XObjects with their number of
 * uses. Nothing is mended here.
 */
import { t } from '../../../i18n';
import { entryAt } from '../../../pdf/objects';
import type { PDFDict } from '../../../pdf/pdflib';
import { drawingsOf } from '../../inspection/drawings';
import type { Inspection } from '../../inspection/inspection';
import { type MarkedPage, markedPagesOf } from '../../inspection/markedPages';
import { tagsOf } from '../../inspection/tags';
import { type Rule, rulesOf } from '../rule';
import { shownList } from '../shownList';

interface NumberedPage extends MarkedPage {
  /** From 1. */
  number: number;
}

/** In a document without tags there is nothing to which they could belong. */
const pagesOf = (seen: Inspection): NumberedPage[] =>
  seen.once(tagsOf).root ? seen.once(markedPagesOf).map((page, index) => ({ ...page, number: index + 1 })) : [];

const pageRules: readonly Rule<NumberedPage>[] = [
  {
    line: 'untagged',
    asked: { 'UA-1': '7.1' },
    isKept: page => !page.isLoose,
    nameOf: ({ number }) => String(number),
    says: names => t('Contenu ni balisé ni marqué comme décor, page(s) {pages}.', { pages: shownList(names) }),
  },
  {
    line: 'untagged',
    asked: { 'UA-1': '7.1' },
    isKept: page => !page.isCrossed,
    nameOf: ({ number }) => String(number),
    says: names => t('Contenu à la fois balisé et marqué comme décor, page(s) {pages}.', { pages: shownList(names) }),
  },
  {
    line: 'language',
    asked: { 'UA-1': '7.2' },
    // A language for the whole document covers pages that name none. Only its presence counts
    // here, not whether the code is valid.
    isKept: (page, { doc }) => !page.isSilent || entryAt(doc.catalog, 'Lang') !== undefined,
    nameOf: ({ number }) => String(number),
    says: names => t('Texte dont la langue n’est pas précisée, page(s) {pages}.', { pages: shownList(names) }),
  },
];

interface DrawnForm {
  form: PDFDict;
  /** How often it is drawn. */
  times: number;
}

function drawnForms(seen: Inspection): DrawnForm[] {
  const times = new Map<PDFDict, number>();
  for (const { forms } of seen.once(drawingsOf).marks.contents.values()) {
    // Counts per dictionary object, across all contents: a form listed once by one content and
    // twice by another ends at 3.
    for (const { form } of forms) times.set(form, (times.get(form) ?? 0) + 1);
  }
  return Array.from(times, ([form, count]) => ({ form, times: count }));
}

const formRules: readonly Rule<DrawnForm>[] = [
  {
    line: 'untagged',
    asked: { 'UA-1': '7.20' },
    // Only both together break the rule: a form drawn once may be tagged, and one drawn often may
    // stay untagged.
    isKept: ({ form, times }, seen) => times < 2 || !seen.once(tagsOf).ofContent.has(form),
    // Without a nameOf the names are empty, so the text counts the subjects: a form drawn five
    // times is one.
    says: (_names, { length: n }) =>
      t(
        '{n} {n|dessin balisé et montré|dessins balisés et montrés} à plusieurs endroits : un lecteur d’écran ne sait pas où {n|le|les} lire.',
        { n },
      ),
  },
  {
    line: 'content',
    asked: { 'UA-1': '7.20' },
    // Ref marks a form that stands for a page of another PDF file.
    isKept: ({ form }) => entryAt(form, 'Ref') === undefined,
    says: (_names, { length: n }) => t('{n} {n|dessin|dessins} repris d’un autre fichier.', { n }),
  },
];

export const contentRules = [rulesOf(pagesOf, pageRules), rulesOf(drawnForms, formRules)];
