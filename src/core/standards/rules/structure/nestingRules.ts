/*
 * Checks for PDF/UA-1 that the tags of tables, lists and tables of contents stand in each other as
 * they may. All tags of the document are subjects; isPlaced looks up each one's parent and kids in
 * PARENTS and KIDS, and hasSoundGroups counts the groups of a table. `nesting` makes one rule for
 * each family of tags, so that each has its own message.
 */
import { t } from '../../../i18n';
import { type Tag, tagsOf } from '../../inspection/tags';
import type { LineId } from '../lines';
import { type Rule, rulesOf } from '../rule';
import { shownList } from '../shownList';
import { pageNameOf } from './pageNames';

/** In which others a tag may stand. */
const PARENTS: Readonly<Record<string, readonly string[]>> = {
  TR: ['Table', 'THead', 'TBody', 'TFoot'],
  THead: ['Table'],
  TBody: ['Table'],
  TFoot: ['Table'],
  TH: ['TR'],
  TD: ['TR'],
  LI: ['L'],
  LBody: ['LI'],
  TOCI: ['TOC'],
};
/** Which others may stand in it. */
const KIDS: Readonly<Record<string, readonly string[]>> = {
  Table: ['TR', 'THead', 'TBody', 'TFoot', 'Caption'],
  THead: ['TR'],
  TBody: ['TR'],
  TFoot: ['TR'],
  TR: ['TH', 'TD'],
  L: ['L', 'LI', 'Caption'],
  LI: ['Lbl', 'LBody'],
  TOC: ['TOC', 'TOCI', 'Caption'],
};

/**
 * Looks both up and down, so one mistake can count twice: a TD directly in a Table breaks the rule
 * for both tags. A type without an entry is free, but one listed in PARENTS fails if it has no
 * parent.
 */
const isPlaced = ({ type, parent, kids }: Tag) =>
  (PARENTS[type]?.includes(parent?.type ?? '') ?? true) &&
  kids.every(kid => KIDS[type]?.includes(kid.type) ?? true) &&
  isCaptionAtEdge(type, kids);

/** Below, too, for a table. */
function isCaptionAtEdge(type: string, kids: readonly Tag[]) {
  if (!KIDS[type]?.includes('Caption')) return true;
  // Positions of the captions, from 0. With four kids, a Table may have its caption at 0 or 3, a
  // list only at 0; two captions always fail.
  const ranks = kids.flatMap((kid, index) => (kid.type === 'Caption' ? index : []));
  return (
    ranks.length === 0 || (ranks.length === 1 && (ranks[0] === 0 || (type === 'Table' && ranks[0] === kids.length - 1)))
  );
}

function hasSoundGroups({ type, kids }: Tag) {
  // Rows alone are enough for a table, but a THead or TFoot calls for at least one TBody: THead
  // followed by bare TR fails.
  const count = (group: string) => kids.filter(kid => kid.type === group).length;
  if (type !== 'Table') return true;
  return count('THead') < 2 && count('TFoot') < 2 && (count('THead') + count('TFoot') === 0 || count('TBody') > 0);
}

const nesting = (line: LineId, types: readonly string[], says: Rule<Tag>['says']): Rule<Tag> => ({
  line,
  asked: { 'UA-1': '7.2' },
  // The rule meets every tag of the document, so those of other types must pass.
  isKept: tag => !types.includes(tag.type) || isPlaced(tag),
  nameOf: pageNameOf,
  says,
});

const rules: readonly Rule<Tag>[] = [
  nesting('tableStructure', ['Table', 'THead', 'TBody', 'TFoot', 'TR', 'TH', 'TD'], (names, { length: n }) =>
    t(
      '{n} {n|élément de tableau mal placé|éléments de tableau mal placés}, page(s) {pages} : un tableau contient des lignes, et une ligne des cellules.',
      { n, pages: shownList(names) },
    ),
  ),
  {
    line: 'tableStructure',
    asked: { 'UA-1': '7.2' },
    isKept: hasSoundGroups,
    nameOf: pageNameOf,
    // n counts the tables while each page is named once: three such tables on page 2 give 3 and
    // "2".
    says: (names, { length: n }) =>
      t('{n} {n|tableau|tableaux} dont l’en-tête ou le pied est en double, ou sans corps (TBody), page(s) {pages}.', {
        n,
        pages: shownList(names),
      }),
  },
  nesting('lists', ['L', 'LI', 'LBody'], (names, { length: n }) =>
    t(
      '{n} {n|élément de liste mal placé|éléments de liste mal placés}, page(s) {pages} : une liste (L) contient des éléments (LI), et un élément son étiquette (Lbl) et son contenu (LBody).',
      {
        n,
        pages: shownList(names),
      },
    ),
  ),
  nesting('lists', ['TOC', 'TOCI'], (names, { length: n }) =>
    t(
      '{n} {n|élément de table des matières mal placé|éléments de table des matières mal placés}, page(s) {pages} : une table (TOC) contient des entrées (TOCI).',
      {
        n,
        pages: shownList(names),
      },
    ),
  ),
];

export const nestingRules = rulesOf(seen => seen.once(tagsOf).all, rules);
