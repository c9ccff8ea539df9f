import { intersect } from '../../geometry/geometry';
import { t } from '../../i18n';
import { frameWidthOf } from '../../links/linkAnnotations';
import { declaredPrint } from '../../metadata/declared';
import { type PrintStandard, STANDARD_INFO, type Standard } from '../../metadata/standard';
import { annotations } from '../../pdf/annotations';
import { inheritedAt, nameAt, numberAt, objectAt } from '../../pdf/objects';
import { rectOf, visibleBox } from '../../pdf/pageBoxes';
import type { PDFDict, PDFPage } from '../../pdf/pdflib';
import { latin1 } from '../../pdf/strings';
import type { Inspection } from '../inspection/inspection';
import { type Rule, rulesOf } from './rule';

const infoOf = (standard: Standard) => STANDARD_INFO[standard as PrintStandard];

/** Older years of a standard are as good. */
const ACCEPTED: Partial<Record<Standard, RegExp>> = {
  'X-1a': /^PDF\/X-1a:200[13]$/i,
  'X-3': /^PDF\/X-3:200[23]$/i,
  'X-4': /^PDF\/X-4$/i,
  'X-4p': /^PDF\/X-4p$/i,
  'X-5g': /^PDF\/X-5g$/i,
  'X-5pg': /^PDF\/X-5pg$/i,
  'E-1': /^PDF\/E-1$/i,
};

/** What a file for printers or engineers says that it is. */
export function declaredAs({ doc }: Inspection, standard: Standard): string | undefined {
  const { pdfx, pdfe } = declaredPrint(doc);
  return standard === 'E-1' ? pdfe : pdfx;
}

/** The version of a file by its header, such as "1.7". */
export const versionOf = ({ file }: Inspection) =>
  /%PDF-(\d\.\d)/.exec(latin1(file?.subarray(0, 1024) ?? new Uint8Array()))?.[1] ?? '1.7';

const PRINTERS = { 'X-1a': 'ISO 15930-4', 'X-3': 'ISO 15930-6', 'X-4': 'ISO 15930-7' };
const ENGINEERS = { 'E-1': 'ISO 24517-1' };

const ofFile: readonly Rule<Inspection>[] = [
  {
    line: 'declared',
    asked: { ...PRINTERS, ...ENGINEERS },
    isKept: (seen, _, standard) => ACCEPTED[standard]?.test(declaredAs(seen, standard) ?? '') ?? true,
    says(_names, [seen], standard) {
      const { label } = infoOf(standard);
      const declared = seen && declaredAs(seen, standard);
      return declared
        ? t('Le fichier se déclare {declared}, pas {label}.', { declared, label })
        : t('Le fichier ne se déclare pas {label} (obligatoire).', { label });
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
    isDoubtful: true,
    says: () => t('Le fichier est protégé : à éviter pour un document technique à échanger.'),
  },
  {
    line: 'version',
    asked: { ...PRINTERS, ...ENGINEERS },
    // A copy gets the right one when it is written.
    isKept: (seen, _, standard) => !seen.file || versionOf(seen) <= infoOf(standard).pdf,
    says: (_names, [seen], standard) => {
      const { label, pdf } = infoOf(standard);
      return t('PDF {version} : {label} demande PDF {max} au plus.', {
        version: seen && versionOf(seen),
        label,
        max: pdf,
      });
    },
  },
];

const PRINT = 4;
const HIDDEN = 2;

/** Comments and fields that would be printed on the paper that is kept. */
function printedObjects({ doc }: Inspection): PDFDict[] {
  return doc
    .getPages()
    .flatMap(page =>
      annotations(page).flatMap(({ dict }) => (isPrinted(dict) && liesInside(page, dict) ? [dict] : [])),
    );
}
const isPrinted = (dict: PDFDict) =>
  ((numberAt(dict, 'F') ?? 0) & (PRINT | HIDDEN)) === PRINT &&
  !['Popup', 'PrinterMark', 'TrapNet'].includes(nameAt(dict, 'Subtype') ?? '') &&
  // Browsers give each link of a page the mark of what is printed.
  !(nameAt(dict, 'Subtype') === 'Link' && frameWidthOf(dict) === 0);

function liesInside(page: PDFPage, dict: PDFDict) {
  const rect = rectOf(objectAt(dict, 'Rect'));
  return !!rect && !!intersect(rect, rectOf(inheritedAt(page.node, 'TrimBox')) ?? visibleBox(page));
}

const ofObjects: readonly Rule<PDFDict>[] = [
  {
    line: 'annotations',
    asked: PRINTERS,
    isKept: () => false,
    isDoubtful: true,
    says: (_names, { length: n }) =>
      t('{n} commentaire(s) ou champ(s) imprimé(s) dans le format fini : ils seront imprimés avec la page.', { n }),
  },
];

/** What every exchange with printers and engineers asks. */
export const exchangeRules = [rulesOf<Inspection>(seen => [seen], ofFile), rulesOf(printedObjects, ofObjects)];
