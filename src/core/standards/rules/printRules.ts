import { countAttachments } from '../../cleaning/removeAttachments';
import { commentsOn } from '../../cleaning/removeComments';
import { countScripts } from '../../cleaning/removeScripts';
import { intersect, type Rect } from '../../document/geometry';
import { t } from '../../i18n';
import { rectOf, visibleBox, wholeBox } from '../../pages/pageBoxes';
import { isPrinted } from '../../pdf/annotationDrawings';
import { annotations } from '../../pdf/annotations';
import { asStream, dictsAt, entryAt, infoOf, nameAt, numberAt, objectAt, textAt } from '../../pdf/objects';
import type { PDFDocument, PDFPage } from '../../pdf/pdflib';
import { headerVersion } from '../../pdf/version';
import { tellsTrim } from '../copies/trimPages';
import { drawingsOf } from '../inspection/drawings';
import type { Inspection } from '../inspection/inspection';
import { declaredPrint, metadataText } from '../metadata/declared';
import { type Family, type PrintStandard, STANDARD_INFO, type Standard } from '../standard';
import { type Rule, rulesOf } from './rule';
import { shownList } from './shownList';

type Asked = Partial<Record<Family, string>>;

const OLD: Asked = { 'X-1a': 'ISO 15930-4', 'X-3': 'ISO 15930-6' };
const PRINTERS: Asked = { ...OLD, 'X-4': 'ISO 15930-7' };
const ENGINEERS: Asked = { 'E-1': 'ISO 24517-1' };
const PATENTS: Asked = { USPTO: 'EFS-Web' };

const infoFor = (standard: Standard) => STANDARD_INFO[standard as PrintStandard];
const labelOf = (standard: Standard) => ({ label: infoFor(standard).label });

/** A file may also keep to an earlier edition. */
const EDITIONS: Partial<Record<Standard, RegExp>> = {
  'X-1a': /^PDF\/X-1a:200[13]$/,
  'X-3': /^PDF\/X-3:200[23]$/,
};

function declaredAs({ doc }: Inspection, standard: Standard) {
  const { pdfx, pdfe } = declaredPrint(doc);
  return standard === 'E-1' ? pdfe : pdfx;
}

const versionOf = ({ file }: Inspection) => (file && headerVersion(file, 1024)) ?? '';

/** The way of printing that the document is made for. */
function intentOf({ doc }: Inspection) {
  const intent = dictsAt(doc.catalog, 'OutputIntents').find(dict => nameAt(dict, 'S') === 'GTS_PDFX');
  return intent && { intent, profile: asStream(objectAt(intent, 'DestOutputProfile')) };
}

const isDesignated = (standard: Standard) => standard === 'X-4p' || standard === 'X-5pg';

/** What is wrong with it; nothing when all is well. */
function intentFault(seen: Inspection, standard: Standard): string | undefined {
  const found = intentOf(seen);
  if (!found) return t('Pas de profil de sortie PDF/X (condition d’impression).');
  const { intent, profile } = found;
  if (isDesignated(standard)) {
    const names =
      profile || entryAt(intent, 'DestOutputProfileRef') || textAt(intent, 'OutputConditionIdentifier')?.trim();
    return names ? undefined : t('Condition d’impression non désignée.');
  }
  if (!profile)
    return t('Profil de sortie non incorporé : {label} demande le profil dans le fichier.', labelOf(standard));
  const isOfInks = [1, 4].includes(numberAt(profile.dict, 'N') ?? 0);
  if (standard === 'X-1a' && !isOfInks)
    return t('Profil de sortie qui n’est ni CMJN ni gris : PDF/X-1a imprime en CMJN.');
  return undefined;
}

const colorsOf = (seen: Inspection) => seen.once(drawingsOf).colors;
const hasDeviceRgb = (seen: Inspection) =>
  colorsOf(seen)
    .devices()
    .some(({ device }) => device === 'DeviceRGB');

const documentRules: readonly Rule<Inspection>[] = [
  {
    line: 'declared',
    asked: { ...PRINTERS, ...ENGINEERS },
    isKept(seen, _, standard) {
      const declared = declaredAs(seen, standard);
      return !!declared && (EDITIONS[standard]?.test(declared) ?? declared === infoFor(standard).declared);
    },
    says(_, [seen], standard) {
      const declared = seen && declaredAs(seen, standard);
      return declared
        ? t('Le fichier se déclare {declared}, pas {label}.', { declared, ...labelOf(standard) })
        : t('Le fichier ne se déclare pas {label} (obligatoire).', labelOf(standard));
    },
  },
  {
    line: 'encryption',
    asked: PRINTERS,
    isKept: ({ isEncrypted }) => !isEncrypted,
    says: () => t('Le fichier est protégé : un PDF/X ne peut pas l’être.'),
  },
  {
    line: 'encryption',
    asked: ENGINEERS,
    isKept: ({ isEncrypted }) => !isEncrypted,
    says: () => t('Le fichier est protégé : à éviter pour un document technique à échanger.'),
    isDoubtful: true,
  },
  {
    line: 'version',
    asked: { ...PRINTERS, ...ENGINEERS },
    // A copy gets the version that it should have when it is written.
    isKept: (seen, _, standard) => !seen.file || (versionOf(seen) || '1.7') <= infoFor(standard).pdf,
    says: (_, [seen], standard) =>
      t('PDF {version} : {label} demande PDF {max} au plus.', {
        version: (seen && versionOf(seen)) || '1.7',
        max: infoFor(standard).pdf,
        ...labelOf(standard),
      }),
  },
  {
    line: 'outputIntent',
    asked: PRINTERS,
    isKept: (seen, _, standard) => !intentFault(seen, standard),
    says: (_, [seen], standard) => (seen && intentFault(seen, standard)) ?? '',
  },
  {
    line: 'trapped',
    asked: PRINTERS,
    isKept({ doc }) {
      const info = infoOf(doc);
      return /^(True|False)$/.test(nameAt(info, 'Trapped') ?? textAt(info, 'Trapped') ?? '');
    },
    says: () => t('Le fichier ne dit pas si le recouvrement est fait (Trapped True ou False).'),
  },
  {
    line: 'layers',
    asked: OLD,
    isKept: ({ doc }) => !entryAt(doc.catalog, 'OCProperties'),
    says: (_, __, standard) => t('Calques présents : interdits en {label}.', labelOf(standard)),
  },
  {
    line: 'colors',
    asked: { 'X-1a': 'ISO 15930-4' },
    isKept: seen => !colorsOf(seen).hasRgb(),
    says: () =>
      t(
        'Couleurs RVB présentes : PDF/X-1a n’admet que le CMJN et les tons directs (convertir à la source, ou choisir PDF/X-4).',
      ),
  },
  {
    line: 'colors',
    asked: { 'X-3': 'ISO 15930-6' },
    isKept: seen => numberAt(intentOf(seen)?.profile?.dict, 'N') === 3 || !hasDeviceRgb(seen),
    says: () => t('Couleurs RVB non caractérisées : à rattacher à un profil (ou choisir PDF/X-4).'),
    isDoubtful: true,
  },
  {
    line: 'attachments',
    asked: { ...OLD, ...PATENTS },
    isKept: ({ doc }) => countAttachments(doc) === 0,
    says: (_, [seen], standard) =>
      t('{attachments} pièce(s) jointe(s) : interdites en {label}.', {
        attachments: seen ? countAttachments(seen.doc) : 0,
        ...labelOf(standard),
      }),
  },
  {
    line: 'scripts',
    asked: { ...PRINTERS, ...ENGINEERS, ...PATENTS },
    isKept: ({ doc }) => countScripts(doc) === 0,
    says: (_, [seen], standard) =>
      t('{scripts} script(s) ou action(s) automatique(s) : interdits en {label}.', {
        scripts: seen ? countScripts(seen.doc) : 0,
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

const NOT_OF_THE_PAGE = ['Popup', 'PrinterMark', 'TrapNet'];

/** The part of the sheet that is left once it is cut. */
const trimOf = (page: PDFPage): Rect => rectOf(objectAt(page.node, 'TrimBox')) ?? visibleBox(page);

const printedInTrim = (page: PDFPage) =>
  annotations(page).filter(({ dict }) => {
    const box = rectOf(objectAt(dict, 'Rect'));
    const isOfPage = !NOT_OF_THE_PAGE.includes(nameAt(dict, 'Subtype') ?? '');
    return isOfPage && isPrinted(dict) && !!box && !!intersect(box, trimOf(page));
  });

const PATENT_SHEETS = [
  [612, 792],
  [595.28, 841.89],
] as const;

function isPatentSheet(page: PDFPage) {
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
    line: 'annotations',
    asked: PRINTERS,
    isKept: page => printedInTrim(page).length === 0,
    says: (_, pages) =>
      t('{n} commentaire(s) ou champ(s) imprimé(s) dans le format fini : ils seront imprimés avec la page.', {
        n: pages.reduce((sum, page) => sum + printedInTrim(page).length, 0),
      }),
    isDoubtful: true,
  },
  {
    line: 'annotations',
    asked: PATENTS,
    isKept: page => commentsOn(page).length === 0,
    nameOf: numberOf,
    says: pages => t('Commentaires, page(s) {pages}.', { pages: shownList(pages) }),
  },
  {
    line: 'trimBox',
    asked: PATENTS,
    isKept: isPatentSheet,
    nameOf: numberOf,
    says: pages =>
      t('Pages qui ne sont ni au format Lettre US ni A4 en portrait : {pages}', { pages: pages.join(', ') }),
  },
];

export const printRules = [rulesOf(seen => [seen], documentRules), rulesOf(({ doc }) => doc.getPages(), pageRules)];
