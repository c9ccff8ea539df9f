import { t } from '../../i18n';
import { declareStandards } from '../../metadata/declareStandards';
import { findFaults } from '../../metadata/describe';
import { mendPacket, packetOf, textOf } from '../../metadata/packet';
import { conformanceOf, type PdfALevel, type Standard } from '../../metadata/standard';
import { NAMESPACES } from '../../metadata/xmpEdits';
import { parsePdfDate } from '../../pdf/dates';
import { deleteEntries, infoOf, objectAt, streamAt, textAt } from '../../pdf/objects';
import type { PDFDict, PDFDocument } from '../../pdf/pdflib';
import { dictsOf } from '../inspection/dicts';
import type { Inspection } from '../inspection/inspection';
import { type Rule, type RuleSet, rulesOf } from './rule';

/** Of PDF/A. */
const partOf = (standard: Standard) => Number(standard[2]);

/** In copies, only the document has metadata. */
const declare = (doc: PDFDocument, seen: Inspection, standard: Standard) => {
  const info = infoOf(doc);
  for (const [key] of REPEATED) if (!textAt(info, key)) deleteEntries(info, key);
  declareStandards(doc, { pdfa: standard.slice(2) as PdfALevel });
  mendPacket(doc, partOf(standard));
  for (const dict of withMetadata(seen)) deleteEntries(dict, 'Metadata');
  return true;
};
const mend = (doc: PDFDocument, _seen: unknown, standard: Standard) => {
  mendPacket(doc, partOf(standard));
  return true;
};

/** The document's pages, pictures, fonts and other parts that have metadata. */
const withMetadata = (seen: Inspection) =>
  seen.once(dictsOf).filter(dict => dict !== seen.doc.catalog && streamAt(dict, 'Metadata'));

function declaresLevel(doc: PDFDocument, _seen: unknown, standard: Standard): boolean {
  const part = textOf(doc, 'pdfaid', 'part');
  const letter = textOf(doc, 'pdfaid', 'conformance');
  if (part !== standard[2]) return false;
  if (part === '4') {
    const isDated = /^\d{4}$/.test(textOf(doc, 'pdfaid', 'rev') ?? '');
    // Plain PDF/A-4 has none, not an empty one.
    return (
      isDated &&
      (standard === 'A-4' ? [undefined, 'E', 'F'].includes(letter) : letter === standard.slice(3).toUpperCase())
    );
  }
  const letters = { b: part === '1' ? /^[AB]$/ : /^[ABU]$/, u: /^[AU]$/, a: /^A$/ }[conformanceOf(standard)];
  return letters.test(letter ?? '');
}

const REPEATED = [
  ['Title', 'dc', 'title'],
  ['Author', 'dc', 'creator'],
  ['Subject', 'dc', 'description'],
  ['Keywords', 'pdf', 'Keywords'],
  ['Creator', 'xmp', 'CreatorTool'],
  ['Producer', 'pdf', 'Producer'],
  ['CreationDate', 'xmp', 'CreateDate'],
  ['ModDate', 'xmp', 'ModifyDate'],
] as const;

/** Readers also take others, but the metadata can't say the same as what is no date. */
const PDF_DATE = /^(D:)?\d{4}(\d\d){0,5}([Z+-][\d']*)?$/;

/** Like a date of the document information, one without a zone is in universal time. */
const timeOf = (date = '') => Date.parse(/T[\d:.]+$/.test(date) ? `${date}Z` : date);

/** The entries of the document information that the metadata have otherwise, or that are no texts. */
const contradicted = (doc: PDFDocument) =>
  REPEATED.filter(([key, prefix, name]) => {
    const [said, repeated] = [textAt(infoOf(doc), key), textOf(doc, prefix, name)];
    if (said === undefined) return objectAt(infoOf(doc), key) !== undefined;
    if (said === '') return !!repeated;
    if (!key.endsWith('Date')) return said !== repeated;
    return !PDF_DATE.test(said) || parsePdfDate(said)?.getTime() !== Math.floor(timeOf(repeated) / 1000) * 1000;
  }).map(([key]) => key);

const faultsOf = (doc: PDFDocument | undefined, standard: Standard) =>
  findFaults((doc && packetOf(doc)?.properties) ?? [], partOf(standard));

const documentRules: readonly Rule<PDFDocument>[] = [
  {
    line: 'metadata',
    asked: { 'A-1': '6.7.2', 'A-2': '6.6.2.1', 'A-3': '6.6.2.1', 'A-4': '6.7.2.1' },
    isKept: doc => !!packetOf(doc),
    mend: declare,
    says: () => t('Absentes : obligatoires en PDF/A.'),
  },
  {
    line: 'declared',
    asked: { 'A-1': '6.7.11', 'A-2': '6.6.4', 'A-3': '6.6.4', 'A-4': '6.7.3' },
    isKept: declaresLevel,
    mend: declare,
    says: (_names, _docs, standard) => t('Le fichier ne se déclare pas {standard}.', { standard: `PDF/${standard}` }),
  },
  {
    line: 'metadata',
    asked: { 'A-1': '6.7.9', 'A-2': '6.6.2.1', 'A-3': '6.6.2.1', 'A-4': '6.7.2.1' },
    isKept: (doc, _seen, standard) => {
      const { isSound = true, isUtf8 = true } = packetOf(doc) ?? {};
      return isSound && (isUtf8 || standard[2] !== '4');
    },
    mend,
    says: () => t('Les métadonnées sont endommagées : d’autres logiciels ne peuvent pas les lire.'),
  },
  {
    line: 'metadata',
    asked: { 'A-1': '6.7.2' },
    isKept: doc => !packetOf(doc)?.isFiltered,
    mend,
    says: () => t('Les métadonnées sont compressées : PDF/A-1 les veut lisibles telles quelles.'),
  },
  {
    line: 'metadata',
    asked: { 'A-1': '6.7.8', 'A-2': '6.6.2.3.2', 'A-3': '6.6.2.3.2' },
    isKept: (doc, _seen, standard) => faultsOf(doc, standard).undescribed.length === 0,
    mend,
    says: (_names, [doc], standard) =>
      t('Propriétés inconnues de la norme, que le fichier ne décrit pas : {names}.', {
        names: faultsOf(doc, standard).undescribed.join(', '),
      }),
  },
  {
    line: 'metadata',
    asked: { 'A-1': '6.7.9', 'A-2': '6.6.2.3.1', 'A-3': '6.6.2.3.1' },
    isKept: (doc, _seen, standard) => faultsOf(doc, standard).mistyped.length === 0,
    mend,
    says: (_names, [doc], standard) =>
      t('Propriétés dont la valeur n’a pas la forme attendue : {names}.', {
        names: faultsOf(doc, standard).mistyped.join(', '),
      }),
  },
  {
    line: 'metadata',
    asked: { 'A-1': '6.7.3' },
    isKept: doc => contradicted(doc).length === 0,
    mend: declare,
    says: (_names, [doc]) =>
      t('Les propriétés du document et ses métadonnées se contredisent : {names}.', {
        names: doc ? contradicted(doc).join(', ') : '',
      }),
  },
  {
    line: 'declared',
    asked: { 'UA-1': '5' },
    isKept: doc => {
      const declared = packetOf(doc)?.properties.filter(({ namespace }) => namespace === NAMESPACES.pdfuaid) ?? [];
      return textOf(doc, 'pdfuaid', 'part') === '1' && declared.every(({ prefix }) => prefix === 'pdfuaid');
    },
    says: () => t('Le document ne se déclare pas PDF/UA.'),
  },
];

/** Of a picture, a page or a font. */
const partRules: readonly Rule<PDFDict>[] = [
  {
    line: 'metadata',
    asked: { 'A-1': '6.7.9', 'A-2': '6.6.2.3.1', 'A-3': '6.6.2.3.1' },
    isKept(dict, { doc }, standard) {
      const packet = packetOf({ catalog: dict });
      if (!packet) return true;
      const { undescribed, mistyped } = findFaults(packet.properties, partOf(standard), packetOf(doc)?.properties);
      return packet.isSound && undescribed.length + mistyped.length === 0;
    },
    mend: dict => {
      deleteEntries(dict, 'Metadata');
      return true;
    },
    says: (_names, dicts) =>
      t('Des images, des pages ou des polices ont des métadonnées que la norme n’admet pas ({count}).', {
        count: dicts.length,
      }),
  },
];

export const metadataRules: readonly RuleSet[] = [
  rulesOf(({ doc }) => [doc], documentRules),
  rulesOf(withMetadata, partRules),
];
