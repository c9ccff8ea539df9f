import { t } from '../../i18n';
import { isIntactJpeg } from '../../images/isIntactJpeg';
import { familyOf } from '../../metadata/standard';
import {
  asName,
  deleteEntries,
  dictOf,
  entriesOf,
  entryAt,
  flagAt,
  nameAt,
  numberAt,
  objectAt,
  oneOrManyAt,
} from '../../pdf/objects';
import { type PDFDict, type PDFObject, PDFRawStream, type PDFStream } from '../../pdf/pdflib';
import { storedJpeg } from '../../pictures/storedJpeg';
import { giveResources, mendContent } from '../copies/mendContent';
import { type JpxColors, jpxColors, withBoxes } from '../file/jpxColors';
import { drawingsOf } from '../inspection/drawings';
import { type ContentFault, type ContentUse, INTENTS, type Use } from '../inspection/graphicsUses';
import type { Inspection } from '../inspection/inspection';
import { ASKED_OF_PRINTS, ASKED_OF_SIZES, type Asked, type Rule, type RuleSet, rulesOf } from './rule';
import { pageNumber, shownList } from './shownList';

const graphicsOf = (seen: Inspection) => seen.once(drawingsOf).graphics;

const contentRules: readonly Rule<ContentUse>[] = [
  contentRule(
    'damage',
    { 'A-1': '6.2.10', 'A-2': '6.2.2', 'A-3': '6.2.2', 'A-4': '6.2.2', ...ASKED_OF_PRINTS },
    damaged,
  ),
  {
    ...contentRule('inherited', { 'A-2': '6.2.2', 'A-3': '6.2.2', 'A-4': '6.2.2' }, missingResources),
    mend: giveResources,
  },
  contentRule('missing', { 'A-1': '6.2.10', 'A-2': '6.2.2', 'A-3': '6.2.2', 'A-4': '6.2.2' }, missingResources),
  contentRule('mark', { 'A-4': '6.2.2' }, missingResources),
  contentRule('sign', { 'A-1': '6.2.10', 'A-2': '6.2.2', 'A-3': '6.2.2' }, badlyWritten),
  contentRule('operator', { 'A-1': '6.2.10', 'A-2': '6.2.2', 'A-3': '6.2.2', 'A-4': '6.2.2' }, pages =>
    t('Le contenu de pages a des instructions que la norme ne connaît pas (page(s) {pages}).', { pages }),
  ),
  contentRule('intent', { 'A-1': '6.2.9', 'A-2': '6.2.6', 'A-3': '6.2.6', 'A-4': '6.2.6' }, unknownIntent),
  contentRule('interpolated', { 'A-1': '6.2.4', 'A-2': '6.2.8.1', 'A-3': '6.2.8.1', 'A-4': '6.2.7.1' }, interpolated),
  contentRule('hexString', { 'A-1': '6.1.6', 'A-2': '6.1.6', 'A-3': '6.1.6', 'A-4': '6.1.5' }, badlyWritten),
  contentRule('real', { 'A-1': '6.1.12' }, badlyWritten),
  contentRule('tiny', { 'A-2': '6.1.13', 'A-3': '6.1.13' }, badlyWritten),
  contentRule('integer', ASKED_OF_SIZES, badlyWritten),
  { ...contentRule('name', ASKED_OF_SIZES, badlyWritten), mend: undefined },
  {
    ...contentRule('inlineFilter', { 'A-1': '6.1.10', 'A-2': '6.1.10', 'A-3': '6.1.10', 'A-4': '6.1.9' }, badlyWritten),
    mend: undefined,
  },
  { ...contentRule('nesting', ASKED_OF_SIZES, badlyWritten), mend: undefined },
  {
    line: 'content',
    asked: ASKED_OF_SIZES,
    isKept: ({ longest }, _seen, standard) => longest <= (familyOf(standard) === 'A-1' ? 65535 : 32767),
    nameOf: pageOfContent,
    says: pages => badlyWritten(shownList(pages)),
  },
];

function contentRule(fault: ContentFault, asked: Asked, says: (pages: string) => string): Rule<ContentUse> {
  return {
    line: 'content',
    asked,
    isKept: ({ faults }) => !faults.has(fault),
    mend: mendContent,
    nameOf: pageOfContent,
    says: pages => says(shownList(pages)),
  };
}

function damaged(pages: string) {
  return t('Le contenu de pages est endommagé : des textes ou des dessins peuvent manquer (page(s) {pages}).', {
    pages,
  });
}

/** What contents and photographs have lost, for a copy to tell. Once contents are mended, they look whole. */
export function lostContents(seen: Inspection): string[] {
  const { contents, images } = graphicsOf(seen);
  const lost = contents.filter(({ faults }) => faults.has('damage')).map(pageOfContent);
  const worn = [...images.values()].filter(({ image }) => image && isWorn(image)).map(pageNumber);
  const told = (pages: readonly string[], says: (pages: string) => string) =>
    pages.length ? [says(shownList([...new Set(pages)]))] : [];
  return [
    ...told(lost, damaged),
    ...told(worn, pages =>
      t('Des images sont endommagées : une partie peut y manquer ou être décalée (page(s) {pages}).', { pages }),
    ),
  ];
}

function isWorn(image: PDFStream): boolean {
  const stored = storedJpeg(image);
  return stored !== undefined && !isIntactJpeg(stored.jpeg);
}

function pageOfContent({ place }: ContentUse) {
  return pageNumber(place);
}

function unknownIntent(pages: string) {
  return t('Des couleurs doivent être rendues d’une façon que la norme ne connaît pas (page(s) {pages}).', { pages });
}

function missingResources(pages: string) {
  return t('Des polices, des couleurs ou des images manquent à des dessins (page(s) {pages}).', { pages });
}

function interpolated(pages: string) {
  return t('Des images demandent à être lissées à l’affichage (page(s) {pages}).', { pages });
}

function badlyWritten(pages: string) {
  return t('Le contenu de pages n’est pas écrit comme la norme le demande (page(s) {pages}).', { pages });
}

const has = (dict: PDFDict, ...keys: readonly string[]) => keys.some(key => entryAt(dict, key));

/** For entries that may simply go. */
const without =
  (...keys: readonly string[]) =>
  ({ dict }: Use) => {
    deleteEntries(dict, ...keys);
    return true;
  };

const isIntent = (intent: PDFObject | undefined) => !intent || INTENTS.includes(asName(intent) ?? '');

const IMAGES: Asked = { 'A-1': '6.2.4', 'A-2': '6.2.8.1', 'A-3': '6.2.8.1', 'A-4': '6.2.7.1' };
const isPacked = ({ dict }: Use) => oneOrManyAt(dict, 'Filter').map(asName).includes('JPXDecode');

const imageRules: readonly Rule<Use>[] = [
  {
    line: 'content',
    asked: { 'A-1': '6.2.7', 'A-2': '6.2.9.3', 'A-3': '6.2.9.3', 'A-4': '6.2.8.3', ...ASKED_OF_PRINTS },
    isKept: ({ dict }) => nameAt(dict, 'Subtype') !== 'PS',
    // Only old printers know the language of such a drawing: everywhere else it is empty.
    mend({ image }, { doc: { context }, noteRedrawn }) {
      const ref = image && context.getObjectRef(image);
      if (!ref) return false;
      noteRedrawn();
      context.assign(ref, context.stream('', { Type: 'XObject', Subtype: 'Form', BBox: [0, 0, 1, 1], Resources: {} }));
      return true;
    },
    nameOf: pageNumber,
    says: pages => elsewhere(shownList(pages)),
  },
  {
    line: 'content',
    asked: IMAGES,
    isKept: ({ dict }) => !flagAt(dict, 'Interpolate'),
    mend: without('Interpolate'),
    nameOf: pageNumber,
    says: pages => interpolated(shownList(pages)),
  },
  {
    line: 'content',
    asked: IMAGES,
    isKept: ({ dict }) => !has(dict, 'Alternates', 'OPI'),
    mend: without('Alternates', 'OPI'),
    nameOf: pageNumber,
    says: pages => elsewhere(shownList(pages)),
  },
  {
    line: 'content',
    asked: IMAGES,
    isKept: ({ dict }) => isIntent(objectAt(dict, 'Intent')),
    mend: without('Intent'),
    nameOf: pageNumber,
    says: pages => unknownIntent(shownList(pages)),
  },
  {
    line: 'content',
    asked: IMAGES,
    isKept: ({ dict }, _seen, standard) => {
      const bits = numberAt(dict, 'BitsPerComponent');
      if (bits === undefined) return true;
      return flagAt(dict, 'ImageMask')
        ? bits === 1
        : [1, 2, 4, 8, familyOf(standard) === 'A-1' ? 8 : 16].includes(bits);
    },
    nameOf: pageNumber,
    says: pages => unknownImages(shownList(pages)),
  },
  {
    line: 'content',
    asked: { 'A-1': '6.1.10', 'X-1a': 'ISO 15930-4', 'X-3': 'ISO 15930-6' },
    toldBy: 'jpxImages',
    isKept: use => !isPacked(use),
    nameOf: pageNumber,
    says: pages =>
      t('Des images sont en JPEG 2000, que la norme n’admet pas (page(s) {pages}).', { pages: shownList(pages) }),
  },
  {
    line: 'content',
    asked: { 'A-2': '6.2.8.3', 'A-3': '6.2.8.3', 'A-4': '6.2.7.3' },
    isKept: use => !isPacked(use) || hasUsualColors(use),
    mend: giveBoxes,
    nameOf: pageNumber,
    says: pages => unknownImages(shownList(pages)),
  },
];

function elsewhere(pages: string) {
  return t('Des dessins renvoient à d’autres, à prendre à leur place (page(s) {pages}).', { pages });
}

function unknownImages(pages: string) {
  return t('Des images ont des couleurs d’un genre que la norme n’admet pas (page(s) {pages}).', { pages });
}

const CIE_JAB = 19;

function hasUsualColors({ dict, image }: Use): boolean {
  const colors = image && jpxColors(image.getContents());
  if (!colors) return true;
  const { descriptions, isBare } = colors;
  if (isBare || !hasUsualChannels(colors)) return false;
  if (has(dict, 'ColorSpace')) return true;
  // Readers take no notice of the others.
  const used = descriptions.length === 1 ? descriptions : descriptions.filter(({ isBest }) => isBest);
  return used.length === 1 && used.every(({ method, space }) => method >= 1 && method <= 3 && space !== CIE_JAB);
}

const hasUsualChannels = ({ channels, depths }: JpxColors) =>
  [1, 3, 4].includes(channels) && new Set(depths).size === 1 && (depths[0] ?? 0) <= 38;

/** Bare data don't say of themselves what their colours are. */
function giveBoxes(use: Use, { doc: { context } }: Inspection): boolean {
  const { dict, image } = use;
  const data = image?.getContents();
  const ref = image && context.getObjectRef(image);
  const colors = data && jpxColors(data);
  if (!data || !ref || !colors?.isBare || !hasUsualChannels(colors)) return false;
  const boxed = PDFRawStream.of(dict, withBoxes(data));
  context.assign(ref, boxed);
  use.image = boxed;
  return hasUsualColors(use);
}

const formRules: readonly Rule<Use>[] = [
  {
    line: 'content',
    asked: { 'A-1': '6.2.5', 'A-2': '6.2.9.1', 'A-3': '6.2.9.1', 'A-4': '6.2.8.1', ...ASKED_OF_PRINTS },
    isKept: ({ dict }) => !has(dict, 'OPI', 'PS') && nameAt(dict, 'Subtype2') !== 'PS',
    mend: without('OPI', 'PS', 'Subtype2'),
    nameOf: pageNumber,
    says: pages => elsewhere(shownList(pages)),
  },
  {
    line: 'content',
    asked: { 'A-1': '6.2.6', 'A-2': '6.2.9.2', 'A-3': '6.2.9.2', 'A-4': '6.2.8.2', ...ASKED_OF_PRINTS },
    // PDF/X-5 is made for them.
    isKept: ({ dict }, _seen, standard) => !has(dict, 'Ref') || standard.startsWith('X-5'),
    mend: without('Ref'),
    nameOf: pageNumber,
    says: pages => elsewhere(shownList(pages)),
  },
];

const STATES: Asked = { 'A-1': '6.2.8', 'A-2': '6.2.5', 'A-3': '6.2.5', 'A-4': '6.2.5' };

const stateRules: readonly Rule<Use>[] = [
  {
    line: 'colors',
    asked: { ...STATES, ...ASKED_OF_PRINTS },
    isKept: ({ dict }) =>
      !has(dict, 'TR') &&
      ['Default', undefined].includes(asName(objectAt(dict, 'TR2')) ?? (has(dict, 'TR2') ? '' : undefined)),
    mend: ({ dict }) => {
      // A function that changes colours stays: without it, a picture may be its own negative.
      const changes = ['TR', 'TR2'].some(key => has(dict, key) && !oneOrManyAt(dict, key).every(isIdentity));
      if (!changes) deleteEntries(dict, 'TR', 'TR2');
      return !changes;
    },
    nameOf: pageNumber,
    says: pages =>
      t('Des couleurs sont changées au moment d’imprimer, ce que la norme n’admet pas (page(s) {pages}).', {
        pages: shownList(pages),
      }),
  },
  {
    line: 'content',
    asked: STATES,
    isKept: ({ dict }) => isIntent(objectAt(dict, 'RI')),
    mend: without('RI'),
    nameOf: pageNumber,
    says: pages => unknownIntent(shownList(pages)),
  },
  {
    line: 'content',
    asked: { 'A-2': '6.2.5', 'A-3': '6.2.5', 'A-4': '6.2.5' },
    // Only the newest readers know the second.
    isKept: ({ dict }, _seen, standard) =>
      !has(dict, 'HTP', ...(familyOf(standard) === 'A-4' ? ['HTO'] : [])) && isHalftone(objectAt(dict, 'HT')),
    mend: without('HTP', 'HTO', 'HT'),
    nameOf: pageNumber,
    says: pages =>
      t('Une trame d’impression n’est pas de celles que la norme admet (page(s) {pages}).', {
        pages: shownList(pages),
      }),
  },
];

const isIdentity = (transfer: PDFObject | undefined) => ['Identity', 'Default'].includes(asName(transfer) ?? '');

const PRINTED_INKS = ['Cyan', 'Magenta', 'Yellow', 'Black'];

/** `ink` is what it is for, in one for several inks. Those that most printers have need no curve of their own. */
function isHalftone(halftone: PDFObject | undefined, ink?: string): boolean {
  const dict = dictOf(halftone);
  if (!dict) return true;
  const type = numberAt(dict, 'HalftoneType');
  if (has(dict, 'HalftoneName') || (type !== 1 && type !== 5)) return false;
  if (type === 5) return entriesOf(dict).every(([name, inner]) => isHalftone(inner, name));
  const isOwn = ink !== undefined && !PRINTED_INKS.includes(ink);
  return ink === 'Default' || has(dict, 'TransferFunction') === isOwn;
}

export const graphicsRules: readonly RuleSet[] = [
  rulesOf(seen => graphicsOf(seen).contents, contentRules),
  rulesOf(seen => [...graphicsOf(seen).images.values()], imageRules),
  rulesOf(seen => [...graphicsOf(seen).forms.values()], formRules),
  rulesOf(seen => [...graphicsOf(seen).states.values()], stateRules),
];
