import { t } from '../../i18n';
import { type Family, familyOf, type Standard } from '../../metadata/standard';
import { deleteEntries, dictAt, entriesOf, inheritedAt, nameAt, setEntry } from '../../pdf/objects';
import { PDFArray, type PDFPage, PDFRawStream } from '../../pdf/pdflib';
import { filtersOf } from '../../pdf/streams/streamBytes';
import { packedBetter } from '../../reduction/compressStreams';
import { regroupWidths } from '../copies/regroupWidths';
import { type FileFlaw, fileFlaws } from '../file/fileFlaws';
import type { Inspection } from '../inspection/inspection';
import { mendObject, type ObjectFault, objectsOf } from '../inspection/objects';
import { ASKED_OF_PRINTS, ASKED_OF_SIZES, type Asked, type Rule, type RuleSet, rulesOf } from './rule';
import { shownList } from './shownList';

const wholeDocument = (seen: Inspection) => [seen];

const documentRules: readonly Rule<Inspection>[] = [
  {
    line: 'encryption',
    asked: { 'A-1': '6.1.3', 'A-2': '6.1.3', 'A-3': '6.1.3', 'A-4': '6.1.3' },
    isKept: ({ isEncrypted }) => !isEncrypted,
    says: () => t('Le fichier est protégé : un PDF/A ne peut pas l’être.'),
  },
  {
    line: 'file',
    asked: { 'A-2': '6.1.12', 'A-3': '6.1.12', 'A-4': '6.1.11' },
    isKept: ({ doc }) => entriesOf(dictAt(doc.catalog, 'Perms')).every(([key]) => key === 'UR3' || key === 'DocMDP'),
    mend: ({ doc }) => {
      deleteEntries(doc.catalog, 'Perms');
      return true;
    },
    says: () => t('Le fichier limite ce qu’on peut en faire d’une façon que la norme n’admet pas.'),
  },
  {
    line: 'version',
    asked: { 'A-4': '6.1.12' },
    isKept: ({ doc }) => /^(2\.\d)?$/.test(nameAt(doc.catalog, 'Version') ?? ''),
    mend: ({ doc }) => {
      deleteEntries(doc.catalog, 'Version');
      return true;
    },
    says: wrongVersion,
  },
];

function wrongVersion() {
  return t('La version du format PDF ne convient pas à la norme.');
}

const badlyWritten = () => t('Des parties du fichier ne sont pas écrites comme la norme le demande.');

/** A copy keeps to these by the way in which it is written. */
const flawRules: readonly Rule<FileFlaw>[] = [
  flawRule(['header'], { 'A-1': '6.1.2', 'A-2': '6.1.2', 'A-3': '6.1.2', 'A-4': '6.1.2' }, () =>
    t('Le début du fichier n’est pas écrit comme la norme le demande.'),
  ),
  { ...flawRule(['version1'], { 'A-2': '6.1.2', 'A-3': '6.1.2', 'UA-1': '6.1' }, wrongVersion), line: 'version' },
  { ...flawRule(['version2'], { 'A-4': '6.1.2' }, wrongVersion), line: 'version' },
  flawRule(['identifier'], { 'A-1': '6.1.3', 'A-2': '6.1.3', 'A-3': '6.1.3', 'A-4': '6.1.3', ...ASKED_OF_PRINTS }, () =>
    t('Le fichier n’a pas d’identifiant.'),
  ),
  flawRule(['end'], { 'A-1': '6.1.3', 'A-2': '6.1.3', 'A-3': '6.1.3', 'A-4': '6.1.3' }, () =>
    t('Des données étrangères suivent la fin du fichier.'),
  ),
  flawRule(['information'], { 'A-4': '6.1.3' }, () =>
    t('Le fichier a encore l’ancienne fiche d’informations, que la norme n’admet plus.'),
  ),
  flawRule(['damage'], { 'A-1': '6.1.4', 'A-2': '6.1.4', 'A-3': '6.1.4', 'A-4': '6.1.4', ...ASKED_OF_PRINTS }, () =>
    t('Le fichier est endommagé : certains de ses objets ne sont pas là où il les annonce.'),
  ),
  flawRule(['table'], { 'A-1': '6.1.4', 'A-2': '6.1.4', 'A-3': '6.1.4', 'A-4': '6.1.4' }, badlyWritten),
  flawRule(['packedTable'], { 'A-1': '6.1.4', 'X-1a': 'ISO 15930-4', 'X-3': 'ISO 15930-6' }, badlyWritten),
  flawRule(['hexString'], { 'A-1': '6.1.6', 'A-2': '6.1.6', 'A-3': '6.1.6', 'A-4': '6.1.5' }, badlyWritten),
  flawRule(['stream'], { 'A-1': '6.1.7', 'A-2': '6.1.7.1', 'A-3': '6.1.7.1', 'A-4': '6.1.6.1' }, badlyWritten),
  flawRule(['object'], { 'A-1': '6.1.8', 'A-2': '6.1.9', 'A-3': '6.1.9', 'A-4': '6.1.8' }, badlyWritten),
  flawRule(['real'], { 'A-1': '6.1.12' }, tooLarge),
];

function flawRule(flaws: readonly FileFlaw[], asked: Asked, says: () => string): Rule<FileFlaw> {
  return { line: 'file', asked, isKept: flaw => !flaws.includes(flaw), says };
}

function tooLarge() {
  return t('Le fichier contient des textes, des listes ou des nombres trop grands pour la norme.');
}

/** The largest that each standard allows for. Where it says nothing, anything goes. */
const LARGEST: Partial<Record<ObjectFault['kind'], Partial<Record<Family, number>>>> = {
  string: { 'A-1': 65535, 'A-2': 32767, 'A-3': 32767 },
  name: { 'A-1': 127, 'A-2': 127, 'A-3': 127 },
  integer: { 'A-1': 0, 'A-2': 0, 'A-3': 0 },
  real: { 'A-1': 32767 },
  tiny: { 'A-2': 0, 'A-3': 0 },
  list: { 'A-1': 8191 },
  dictionary: { 'A-1': 4095 },
  inks: { 'A-1': 8, 'A-2': 32, 'A-3': 32 },
};

const isWithin = ({ kind, size }: ObjectFault, standard: Standard) =>
  size <= (LARGEST[kind]?.[familyOf(standard)] ?? Infinity);

const objectRules: readonly Rule<ObjectFault>[] = [
  {
    line: 'file',
    asked: ASKED_OF_SIZES,
    isKept: (fault, _seen, standard) => fault.kind === 'inks' || isWithin(fault, standard),
    mend: (fault, seen) => (fault.kind === 'list' ? regroupWidths(seen.doc, fault.ref) : mendObject(fault, seen)),
    says: tooLarge,
  },
  {
    line: 'colors',
    asked: ASKED_OF_SIZES,
    isKept: (fault, _seen, standard) => fault.kind !== 'inks' || isWithin(fault, standard),
    says: () => t('Une couleur du document mélange trop d’encres pour la norme.'),
  },
  {
    line: 'file',
    asked: { 'A-2': '6.1.8', 'A-3': '6.1.8', 'A-4': '6.1.7' },
    isKept: ({ kind }) => kind !== 'encoding' && kind !== 'role',
    mend: mendObject,
    nameOf: ({ name = '' }) => name,
    says: names => t('Noms que d’autres programmes ne sauront pas lire : {names}.', { names: shownList(names) }),
  },
  {
    line: 'file',
    asked: { 'A-1': '6.1.10', 'A-2': '6.1.7.2', 'A-3': '6.1.7.2', 'A-4': '6.1.6.2' },
    isKept: ({ kind }, _seen, standard) => kind !== 'oldFilter' && (kind !== 'filter' || familyOf(standard) === 'A-1'),
    mend: async ({ ref }, { doc: { context } }) => {
      const stream = context.lookup(ref);
      if (!(stream instanceof PDFRawStream)) return false;
      setEntry(stream.dict, 'Filter', filtersOf(stream.dict));
      const packed = await packedBetter(stream).catch(() => undefined);
      if (packed) context.assign(ref, packed);
      return true;
    },
    says: () => t('Des données sont compressées d’une façon que la norme n’admet pas.'),
  },
  {
    line: 'file',
    asked: { 'A-1': '6.1.7', 'A-2': '6.1.7.1', 'A-3': '6.1.7.1', 'A-4': '6.1.6.1' },
    isKept: ({ kind }) => kind !== 'elsewhere',
    says: () => t('Une partie du document se trouve dans un autre fichier.'),
  },
];

const [SMALLEST_PAGE, LARGEST_PAGE] = [3, 14400];
const BOXES = ['MediaBox', 'CropBox', 'BleedBox', 'TrimBox', 'ArtBox'];

function hasUsualSize({ node }: PDFPage) {
  return BOXES.every(key => {
    const box = inheritedAt(node, key);
    if (!(box instanceof PDFArray) || box.size() !== 4) return true;
    const { width, height } = box.asRectangle();
    return [width, height].every(side => Math.abs(side) >= SMALLEST_PAGE && Math.abs(side) <= LARGEST_PAGE);
  });
}

const pageRules: readonly Rule<PDFPage>[] = [
  {
    line: 'file',
    asked: { 'A-2': '6.1.13', 'A-3': '6.1.13' },
    isKept: hasUsualSize,
    nameOf: page => String(page.doc.getPages().indexOf(page) + 1),
    says: pages =>
      t('Pages trop petites ou trop grandes pour la norme (page(s) {pages}).', { pages: shownList(pages) }),
  },
];

export const fileRules: readonly RuleSet[] = [
  rulesOf(wholeDocument, documentRules),
  rulesOf(fileFlaws, flawRules),
  rulesOf(seen => seen.once(objectsOf).faults, objectRules),
  rulesOf(({ doc }) => doc.getPages(), pageRules),
];
