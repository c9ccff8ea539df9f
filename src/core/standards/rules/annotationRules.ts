import { t } from '../../i18n';
import { familyOf, type Standard } from '../../metadata/standard';
import { annotations } from '../../pdf/annotations';
import { emptyLook } from '../../pdf/emptyLook';
import {
  asDict,
  asName,
  asStream,
  deleteEntries,
  dictAt,
  entriesOf,
  entryAt,
  inheritedAt,
  nameAt,
  numberAt,
  objectAt,
  setEntries,
  setEntry,
} from '../../pdf/objects';
import { rectOf } from '../../pdf/pageBoxes';
import type { PDFDict } from '../../pdf/pdflib';
import { outputProfile } from '../colors/storedProfile';
import type { Inspection } from '../inspection/inspection';
import { OPAQUE } from '../inspection/veilUses';
import { type Rule, rulesOf } from './rule';
import { onPages } from './shownList';

interface Annotation {
  dict: PDFDict;
  /** From 1. */
  page: number;
}

export const annotationsOf = ({ doc }: Inspection): Annotation[] =>
  doc.getPages().flatMap((page, index) => annotations(page).map(({ dict }) => ({ dict, page: index + 1 })));

const subtypeOf = ({ dict }: Annotation) => nameAt(dict, 'Subtype') ?? '';
const isButton = ({ dict }: Pick<Annotation, 'dict'>) =>
  nameAt(dict, 'Subtype') === 'Widget' && asName(inheritedAt(dict, 'FT')) === 'Btn';

const words = (text: string) => text.split(' ');
const OLDEST = words(
  'Text Link FreeText Line Square Circle Highlight Underline Squiggly StrikeOut Stamp Ink Popup Widget PrinterMark TrapNet',
);
const LATER = [...OLDEST, ...words('Polygon PolyLine Caret Watermark Redact')];
const WITH_FILES = [...LATER, 'FileAttachment'];
const NEWEST = [...LATER, 'Projection'];
const NEWEST_WITH_FILES = [...WITH_FILES, 'Projection'];
const FOR_ENGINEERS = [...NEWEST_WITH_FILES, '3D', 'RichMedia'];

function kindsOf(standard: Standard) {
  const family = familyOf(standard);
  if (family === 'A-1') return OLDEST;
  if (family !== 'A-4') return WITH_FILES;
  return { 'A-4e': FOR_ENGINEERS, 'A-4f': NEWEST_WITH_FILES }[standard as string] ?? NEWEST;
}

/** Bits of /F. */
const [INVISIBLE, HIDDEN, PRINT, NO_VIEW, TOGGLE_NO_VIEW] = [1, 2, 4, 32, 256];
const unseenFlags = (standard: Standard) =>
  INVISIBLE | HIDDEN | NO_VIEW | (familyOf(standard) === 'A-1' ? 0 : TOGGLE_NO_VIEW);

function hasArea({ dict }: Annotation) {
  const [left, bottom, right, top] = rectOf(objectAt(dict, 'Rect')) ?? [0, 0, 0, 0];
  return left !== right || bottom !== top;
}

/** What a reader draws by itself. */
const UNDRAWN = ['Popup', 'Link', 'Projection'];
export const lacksLook = (annotation: Annotation) =>
  !UNDRAWN.includes(subtypeOf(annotation)) && hasArea(annotation) && !dictAt(annotation.dict, 'AP');

/** The one picture of an annotation, of a button that of the state which it is in. */
function shownLook({ dict }: Annotation) {
  const looks = dictAt(dict, 'AP');
  const normal = objectAt(looks, 'N');
  if (asStream(normal)) return entryAt(looks, 'N');
  const states = asDict(normal);
  const state = nameAt(dict, 'AS') ?? entriesOf(states).find(([, look]) => asStream(look))?.[0];
  return state && asStream(objectAt(states, state)) ? entryAt(states, state) : undefined;
}

/** What tells of a film, a sound or a scene. */
const MEDIA = words('A MK Movie Sound RichMediaContent RichMediaSettings 3DD 3DV 3DA 3DI 3DB 3DU FS');

const pageOf = ({ page }: Annotation) => String(page);

const RULES: readonly Rule<Annotation>[] = [
  {
    line: 'annotations',
    asked: { 'A-1': '6.5.2', 'A-2': '6.3.1', 'A-3': '6.3.1', 'A-4': '6.3.1' },
    isKept: (annotation, _, standard) => kindsOf(standard).includes(subtypeOf(annotation)),
    mend(annotation) {
      // The annotation's picture and its words stay.
      const look = shownLook(annotation);
      if (!look) return false;
      deleteEntries(annotation.dict, ...MEDIA);
      setEntries(annotation.dict, { Subtype: 'Stamp', AP: { N: look }, AS: undefined });
      return true;
    },
    nameOf: pageOf,
    says: names => t('Commentaires ou contenus d’un type interdit (vidéo, son, 3D…), page(s) {pages}.', onPages(names)),
  },
  {
    line: 'annotations',
    asked: { 'A-1': '6.5.3', 'A-2': '6.3.2', 'A-3': '6.3.2', 'A-4': '6.3.2' },
    isKept(annotation, _, standard) {
      const flags = numberAt(annotation.dict, 'F');
      if (flags === undefined) return subtypeOf(annotation) === 'Popup' && familyOf(standard) !== 'A-1';
      return (flags & PRINT) !== 0 && (flags & unseenFlags(standard)) === 0;
    },
    mend({ dict }, _, standard) {
      setEntry(dict, 'F', ((numberAt(dict, 'F') ?? 0) | PRINT) & ~unseenFlags(standard));
      return true;
    },
    nameOf: pageOf,
    says: names => t('Commentaires, liens ou champs masqués ou non imprimables, page(s) {pages}.', onPages(names)),
  },
  {
    line: 'transparency',
    asked: { 'A-1': '6.5.3' },
    isKept: ({ dict }) => (numberAt(dict, 'CA') ?? 1) >= OPAQUE,
    mend({ dict }) {
      deleteEntries(dict, 'CA');
      return true;
    },
    nameOf: pageOf,
    says: names => t('Commentaires transparents, page(s) {pages}.', onPages(names)),
  },
  {
    line: 'annotations',
    asked: { 'A-2': '6.3.3', 'A-3': '6.3.3', 'A-4': '6.3.3' },
    toldBy: 'annotationsWithoutAppearance',
    isKept: annotation => subtypeOf(annotation) === 'Widget' || !lacksLook(annotation),
    nameOf: pageOf,
    says: (names, { length: count }) =>
      t('{count} {count|commentaire|commentaires} sans apparence enregistrée, page(s) {pages}.', {
        count,
        ...onPages(names),
      }),
  },
  {
    line: 'forms',
    asked: { 'A-1': '6.9', 'A-2': '6.3.3', 'A-3': '6.3.3', 'A-4': '6.3.3' },
    // PDF/A-1 wants a picture even for annotations that take no room.
    isKept: (annotation, _, standard) =>
      subtypeOf(annotation) !== 'Widget' ||
      !(familyOf(standard) === 'A-1' ? !dictAt(annotation.dict, 'AP') : lacksLook(annotation)),
    mend({ dict }) {
      // Whatever had something to show has its picture by now.
      giveEmptyLook(dict);
      return true;
    },
    nameOf: pageOf,
    says: names => t('Champs de formulaire sans apparence enregistrée, page(s) {pages}.', onPages(names)),
  },
  {
    line: 'annotations',
    asked: { 'A-1': '6.5.3', 'A-2': '6.3.3', 'A-3': '6.3.3', 'A-4': '6.3.3' },
    isKept(annotation) {
      const looks = dictAt(annotation.dict, 'AP');
      const normal = objectAt(looks, 'N');
      return !looks || (looks.keys().length === 1 && !!(isButton(annotation) ? asDict(normal) : asStream(normal)));
    },
    mend(annotation) {
      const { dict } = annotation;
      const states = dictAt(dictAt(dict, 'AP'), 'N');
      const look = shownLook(annotation);
      if (isButton(annotation) && states) setEntry(dict, 'AP', { N: entryAt(dictAt(dict, 'AP'), 'N') });
      else if (isButton(annotation) && look) {
        const state = nameAt(dict, 'AS') ?? 'On';
        setEntries(dict, { AP: { N: { [state]: look } }, AS: state });
      } else if (!look && subtypeOf(annotation) === 'Widget') giveEmptyLook(dict);
      else setEntries(dict, { AP: look && { N: look }, AS: undefined });
      return true;
    },
    nameOf: pageOf,
    says: names => t('Commentaires ou boutons à plusieurs apparences (survol, clic), page(s) {pages}.', onPages(names)),
  },
];

export function giveEmptyLook(dict: PDFDict) {
  const empty = dict.context.register(emptyLook(dict));
  setEntries(dict, isButton({ dict }) ? { AP: { N: { Off: empty } }, AS: 'Off' } : { AP: { N: empty } });
}

export const annotationRules = [rulesOf(annotationsOf, RULES)];

/** A copy has its output profile before them. */
export const commentColorRules = [
  rulesOf<Annotation>(annotationsOf, [
    {
      line: 'colors',
      asked: { 'A-1': '6.5.3' },
      isKept: ({ dict }, { doc }, standard) =>
        !(entryAt(dict, 'C') || entryAt(dict, 'IC')) || outputProfile(doc, standard)?.space === 'RGB',
      // The pictures of the annotation stay as they are.
      mend({ dict }) {
        deleteEntries(dict, 'C', 'IC');
        return true;
      },
      nameOf: pageOf,
      says: names => t('Commentaires en couleurs RVB, que rien ne décrit : page(s) {pages}.', onPages(names)),
    },
  ]),
];
