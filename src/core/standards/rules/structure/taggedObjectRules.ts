import { fieldOf } from '../../../forms/file/formFields';
import { tabByStructure } from '../../../forms/writing/tabByStructure';
import { intersect } from '../../../geometry/geometry';
import { t } from '../../../i18n';
import { annotations } from '../../../pdf/annotations';
import { asText, dictAt, nameAt, numberAt, objectAt, oneOrManyAt, textAt } from '../../../pdf/objects';
import { rectOf, visibleBox } from '../../../pdf/pageBoxes';
import type { PDFDict, PDFPage } from '../../../pdf/pdflib';
import { isTagged } from '../../../structure/mergeStructure';
import { dictsOf } from '../../inspection/dicts';
import type { Inspection } from '../../inspection/inspection';
import { saysAny, type Tag, tagsOf } from '../../inspection/tags';
import { type Rule, rulesOf } from '../rule';
import { shownList } from '../shownList';

interface TaggedObject {
  dict: PDFDict;
  kind: string;
  /** From 1. */
  page: number;
  tag: Tag | undefined;
}

const HIDDEN = 2;

/** What is neither seen nor heard. */
function isOutOfSight(page: PDFPage, dict: PDFDict) {
  const rect = rectOf(objectAt(dict, 'Rect'));
  return ((numberAt(dict, 'F') ?? 0) & HIDDEN) !== 0 || (rect !== null && !intersect(rect, visibleBox(page)));
}

/** Fields, links and comments that a reader meets. */
function taggedObjects(seen: Inspection): TaggedObject[] {
  const { ofObject } = seen.once(tagsOf);
  return seen.doc.getPages().flatMap((page, index) =>
    annotations(page).flatMap(({ dict }) => {
      const kind = nameAt(dict, 'Subtype') ?? '';
      return isOutOfSight(page, dict) ? [] : [{ dict, kind, page: index + 1, tag: ofObject.get(dict) }];
    }),
  );
}

/** The type of tag in which each kind belongs. */
const HOLDERS: Readonly<Record<string, string | undefined>> = { Widget: 'Form', Link: 'Link' };
/** For printers: never read aloud. */
const MARKS = ['PrinterMark', 'TrapNet'];

const says = (text: (values: { n: number; pages: string }) => string): Rule<TaggedObject>['says'] => {
  return (names, { length: n }) => text({ n, pages: shownList(names) });
};
const nameOf = ({ page }: TaggedObject) => String(page);

/** A pop-up shows what its comment says. */
const isDescribed = ({ dict, kind, tag }: TaggedObject) =>
  !!textAt(kind === 'Popup' ? dictAt(dict, 'Parent') : dict, 'Contents')?.trim() || (!!tag && saysAny(tag, 'Alt'));

const rules: readonly Rule<TaggedObject>[] = [
  {
    line: 'annotsTagged',
    asked: { 'UA-1': '7.18.1' },
    isKept: ({ kind, tag }) => MARKS.includes(kind) || tag?.type === (HOLDERS[kind] ?? 'Annot'),
    nameOf,
    says: says(values =>
      t(
        '{n} {n|lien, champ ou commentaire|liens, champs ou commentaires} hors de la structure, page(s) {pages}.',
        values,
      ),
    ),
  },
  {
    line: 'annotsTagged',
    asked: { 'UA-1': '7.18.8' },
    isKept: ({ kind, tag }) => kind !== 'PrinterMark' || !tag,
    nameOf,
    says: says(values => t('{n} {n|repère|repères} d’imprimeur dans la structure, page(s) {pages}.', values)),
  },
  {
    line: 'annotAlt',
    asked: { 'UA-1': '7.18.1' },
    isKept: object => [...MARKS, 'Widget', 'Link'].includes(object.kind) || isDescribed(object),
    nameOf,
    says: says(values => t('{n} {n|commentaire|commentaires} sans description, page(s) {pages}.', values)),
  },
  {
    line: 'tooltips',
    asked: { 'UA-1': '7.18.1' },
    isKept: ({ dict, kind, tag }) =>
      kind !== 'Widget' || !!textAt(fieldOf(dict), 'TU')?.trim() || (!!tag && saysAny(tag, 'Alt')),
    nameOf,
    says: says(values => t('{n} {n|champ|champs} sans info-bulle, page(s) {pages}.', values)),
  },
  {
    line: 'links',
    asked: { 'UA-1': '7.18.5' },
    isKept: ({ dict, kind }) => kind !== 'Link' || !!textAt(dict, 'Contents')?.trim(),
    nameOf,
    says: says(values => t('{n} {n|lien|liens} sans description, page(s) {pages}.', values)),
  },
  {
    line: 'annotations',
    asked: { 'UA-1': '7.18.2' },
    isKept: ({ kind }) => kind !== 'TrapNet',
    nameOf,
    says: says(values => t('Réglages d’imprimeur (TrapNet) interdits, page(s) {pages}.', values)),
  },
];

/** Films and sounds. */
const clipsOf = (seen: Inspection) => seen.once(dictsOf).filter(dict => nameAt(dict, 'S') === 'MCD');

const clipRules: readonly Rule<PDFDict>[] = [
  {
    line: 'annotAlt',
    asked: { 'UA-1': '7.18.6.2' },
    // Pairs of a language and a text.
    isKept: clip => !!textAt(clip, 'CT') && oneOrManyAt(clip, 'Alt').some((text, index) => index % 2 && asText(text)),
    says: (_names, { length: n }) => t('{n} {n|vidéo ou son|vidéos ou sons} sans type ni description.', { n }),
  },
];

export const tabRules = rulesOf(
  ({ doc }) => doc.getPages().map((page, index) => ({ page, number: index + 1 })),
  [
    {
      line: 'tabs',
      asked: { 'UA-1': '7.18.3' },
      isKept: ({ page }) => annotations(page).length === 0 || nameAt(page.node, 'Tabs') === 'S',
      mend({ page }, { doc }) {
        if (!isTagged(doc)) return false;
        tabByStructure(page);
        return true;
      },
      nameOf: ({ number }) => String(number),
      says: names => t('L’ordre de tabulation ne suit pas la structure, page(s) {pages}.', { pages: shownList(names) }),
    },
  ],
);

export const objectRules = rulesOf(taggedObjects, rules);

export const taggedObjectRules = [objectRules, rulesOf(clipsOf, clipRules), tabRules];
