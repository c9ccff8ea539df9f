/*
 * Judges a document against the print standards (PDF/X), E-1 and USPTO, and exports two rule sets:
 * the first takes the whole Inspection as its one subject, the second takes the pages one by one.
 * The `asked` of a rule decides which families it concerns; rulesOf skips it for others, calls
 * isKept on each subject and hands the broken ones to says. Colours and dictionaries are fetched
 * through seen.once, so that rules and their messages share one reading. Apart from the rule on
 * ArtBox, which has a mend, the rules only report.
 */
import { countAttachments } from '../../cleaning/removeAttachments';
import { commentsOn } from '../../cleaning/removeComments';
import { countScripts } from '../../cleaning/removeScripts';
import { t } from '../../i18n';
import { metadataText } from '../../metadata/declared';
import { type PrintStandard, STANDARD_INFO, type Standard } from '../../metadata/standard';
import {
  asStream,
  deleteEntries,
  dictsAt,
  entryAt,
  infoOf,
  nameAt,
  numberAt,
  objectAt,
  textAt,
} from '../../pdf/objects';
import { wholeBox } from '../../pdf/pageBoxes';
import type { PDFDocument, PDFPage } from '../../pdf/pdflib';
import { readForeignRedactions } from '../../redaction/readForeignRedactions';
import { usesDeviceRgb } from '../colors/usesDeviceRgb';
import { tellsTrim } from '../copies/trimPages';
import { colorsOf } from '../inspection/colors';
import { dictsOf } from '../inspection/dicts';
import type { Inspection } from '../inspection/inspection';
import { type Asked, type Rule, rulesOf } from './rule';
import { shownList } from './shownList';

const OLD: Asked = { 'X-1a': 'ISO 15930-4', 'X-3': 'ISO 15930-6' };
const PRINTERS: Asked = { ...OLD, 'X-4': 'ISO 15930-7' };
const ENGINEERS: Asked = { 'E-1': 'ISO 24517-1' };
const PATENTS: Asked = { USPTO: 'EFS-Web' };

/**
 * The cast silences the compiler, and labelOf then reads `.label` without a check: a rule whose
 * text uses it may only be asked of standards that have an entry in STANDARD_INFO.
 */
const infoFor = (standard: Standard) => STANDARD_INFO[standard as PrintStandard];
const labelOf = (standard: Standard) => ({ label: infoFor(standard).label });

/** The way of printing that the document is made for. */
function intentOf({ doc }: Inspection) {
  // A catalog can hold output intents of several kinds, for PDF/A among others: only the first one
  // whose S is GTS_PDFX counts here.
  const intent = dictsAt(doc.catalog, 'OutputIntents').find(dict => nameAt(dict, 'S') === 'GTS_PDFX');
  return intent && { intent, profile: asStream(objectAt(intent, 'DestOutputProfile')) };
}

/**
 * These two may point to a profile that lies outside the file, so intentFault doesn't insist on an
 * embedded one for them.
 */
const isDesignated = (standard: Standard) => standard === 'X-4p' || standard === 'X-5pg';

/** What is wrong with it; nothing when all is well. */
function intentFault(seen: Inspection, standard: Standard): string | undefined {
  const found = intentOf(seen);
  if (!found) return t('Pas de profil de sortie PDF/X (condition d’impression).');
  const { intent, profile } = found;
  if (isDesignated(standard)) {
    // One of the three is enough: an embedded profile, a reference to one, or an identifier. An
    // identifier of blanks is trimmed to nothing and doesn't count.
    const names =
      profile || entryAt(intent, 'DestOutputProfileRef') || textAt(intent, 'OutputConditionIdentifier')?.trim();
    return names ? undefined : t('Condition d’impression non désignée.');
  }
  if (!profile)
    return t('Profil de sortie non incorporé : {label} demande le profil dans le fichier.', labelOf(standard));
  // N is the number of colour components: 1 for grey, 4 for CMYK. A profile with N = 3 is refused
  // for X-1a but accepted for X-3; a missing N becomes 0 and is refused for X-1a as well.
  const isOfInks = [1, 4].includes(numberAt(profile.dict, 'N') ?? 0);
  if (standard === 'X-1a' && !isOfInks)
    return t('Profil de sortie qui n’est ni CMJN ni gris : PDF/X-1a imprime en CMJN.');
  return undefined;
}

/**
 * Each of them must have a text that isn't empty; a single one missing breaks the rule.
 */
const REQUIRED = ['Title', 'CreationDate', 'ModDate'];

const documentRules: readonly Rule<Inspection>[] = [
  {
    line: 'outputIntent',
    asked: PRINTERS,
    // intentFault gives the text of the fault, so the same function serves as test here and as
    // message in says, and the two can't disagree.
    isKept: (seen, _, standard) => !intentFault(seen, standard),
    says: (_, [seen], standard) => (seen && intentFault(seen, standard)) ?? '',
  },
  {
    line: 'trapped',
    asked: PRINTERS,
    isKept({ doc }) {
      const info = infoOf(doc);
      // The value may be written as a name or as a text. "Unknown", a lower-case "true" and a
      // missing entry all fail, as the pattern wants the exact word.
      return /^(True|False)$/.test(nameAt(info, 'Trapped') ?? textAt(info, 'Trapped') ?? '');
    },
    says: () => t('Le fichier ne dit pas si le recouvrement est fait (Trapped True ou False).'),
  },
  {
    line: 'file',
    asked: PRINTERS,
    // A copy gets its dates when it is written.
    isKept: ({ doc, file }) => !file || REQUIRED.every(key => textAt(infoOf(doc), key)),
    says: () => t('Le titre ou les dates du document manquent dans ses propriétés.'),
  },
  {
    line: 'layers',
    asked: OLD,
    // The entry alone breaks the rule, even if it lists no layer. X-4 isn't in OLD and may have
    // layers.
    isKept: ({ doc }) => !entryAt(doc.catalog, 'OCProperties'),
    says: (_, __, standard) => t('Calques présents : interdits en {label}.', labelOf(standard)),
  },
  {
    line: 'colors',
    asked: { 'X-1a': 'ISO 15930-4' },
    isKept: seen => !seen.once(colorsOf).hasRgb,
    says: (_, [seen]) =>
      seen?.file
        ? t('Couleurs RVB présentes : PDF/X-1a n’admet que le CMJN et les tons directs.')
        : t(
            'Couleurs RVB présentes : PDF/X-1a n’admet que le CMJN et les tons directs (convertir à la source, ou choisir PDF/X-4).',
          ),
  },
  {
    line: 'colors',
    asked: { 'X-3': 'ISO 15930-6', 'X-4': 'ISO 15930-7' },
    // A print profile with three components gives device RGB its meaning, so the colours needn't
    // be looked at. With no intent, no profile or another N, any use of device RGB breaks the
    // rule.
    isKept: seen => numberAt(intentOf(seen)?.profile?.dict, 'N') === 3 || !usesDeviceRgb(seen),
    says: (_, [seen]) =>
      seen?.file
        ? t('Couleurs RVB non caractérisées : à rattacher à un profil.')
        : t('Couleurs RVB non caractérisées : à rattacher à un profil (ou choisir PDF/X-4).'),
  },
  {
    line: 'attachments',
    asked: { ...OLD, ...PATENTS },
    isKept: ({ doc }) => countAttachments(doc) === 0,
    // says gets only names and subjects, so the count is taken again. rulesOf calls it only with
    // at least one broken subject; the 0 is there for the type.
    says: (_, [seen], standard) =>
      t('{attachments} pièce(s) jointe(s) : interdites en {label}.', {
        attachments: seen ? countAttachments(seen.doc) : 0,
        ...labelOf(standard),
      }),
  },
  {
    line: 'scripts',
    asked: { ...PRINTERS, ...ENGINEERS, ...PATENTS },
    isKept: seen => countScripts(seen.doc, seen.once(dictsOf)) === 0,
    says: (_, [seen], standard) =>
      t('{scripts} script(s) ou action(s) automatique(s) : interdits en {label}.', {
        scripts: seen ? countScripts(seen.doc, seen.once(dictsOf)) : 0,
        ...labelOf(standard),
      }),
  },
  {
    line: 'metadata',
    asked: { 'X-4': 'ISO 15930-7', ...ENGINEERS },
    isKept: ({ doc }) => metadataText(doc) !== '',
    says: (_, __, standard) => t('Absentes : obligatoires en {label}.', labelOf(standard)),
  },
];

/**
 * Width and height in points, upright: US Letter, then A4.
 */
const PATENT_SHEETS = [
  [612, 792],
  [595.28, 841.89],
] as const;

function isPatentSheet(page: PDFPage) {
  // Sides are compared as lengths, so a box needn't start at 0. Each may differ by up to 3 points:
  // 595 × 842 passes as A4 (0.28 and 0.11 off), while 842 × 595 fails, since the sides are never
  // swapped.
  const [left, bottom, right, top] = wholeBox(page);
  return PATENT_SHEETS.some(
    ([width, height]) => Math.abs(right - left - width) <= 3 && Math.abs(top - bottom - height) <= 3,
  );
}

const numberOf = (page: PDFPage) => String((page.doc as PDFDocument).getPages().indexOf(page) + 1);

const pageRules: readonly Rule<PDFPage>[] = [
  {
    line: 'trimBox',
    asked: PRINTERS,
    isKept: tellsTrim,
    nameOf: numberOf,
    says: pages => t('Pages sans format fini : {pages}.', { pages: shownList(pages) }),
  },
  {
    line: 'trimBox',
    asked: PRINTERS,
    // Having one of the two boxes or neither is fine here; the rule above judges whether a trim is
    // told at all.
    isKept: ({ node }) => !entryAt(node, 'TrimBox') || !entryAt(node, 'ArtBox'),
    // TrimBox is the one that stays, so the page keeps a finished size after ArtBox is gone.
    mend({ node }) {
      deleteEntries(node, 'ArtBox');
      return true;
    },
    nameOf: numberOf,
    says: pages => t('Pages à deux formats finis (TrimBox et ArtBox) : {pages}.', { pages: shownList(pages) }),
  },
  {
    line: 'annotations',
    asked: PATENTS,
    isKept: page => commentsOn(page).length + readForeignRedactions(page).length === 0,
    nameOf: numberOf,
    says: pages => t('Commentaires, page(s) {pages}.', { pages: shownList(pages) }),
  },
  {
    line: 'trimBox',
    asked: PATENTS,
    isKept: isPatentSheet,
    nameOf: numberOf,
    // Names every page by itself and without a limit, unlike shownList, which joins neighbours and
    // stops after ten entries.
    says: pages =>
      t('Pages qui ne sont ni au format Lettre US ni A4 en portrait : {pages}', { pages: pages.join(', ') }),
  },
];

export const printRules = [rulesOf(seen => [seen], documentRules), rulesOf(({ doc }) => doc.getPages(), pageRules)];
