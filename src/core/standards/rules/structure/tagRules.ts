import { t } from '../../../i18n';
import { bytesAt, dictAt, ensureDict, nameAt, setEntry, textAt } from '../../../pdf/objects';
import { latin1 } from '../../../pdf/strings';
import { textString } from '../../../pdf/textString';
import { isStandard } from '../../../structure/standardTypes';
import type { Inspection } from '../../inspection/inspection';
import { saysAny, type Tag, tagsOf } from '../../inspection/tags';
import type { Rule } from '../rule';
import { rulesOf } from '../rule';
import { shownList } from '../shownList';
import { pageNameOf } from './pageNames';

const rolesOf = (seen: Inspection) => dictAt(seen.once(tagsOf).root, 'RoleMap');

/** The numbers of notes that several of them have. */
function sharedNotes(seen: Inspection) {
  const ids = seen.once(tagsOf).all.flatMap(tag => (tag.type === 'Note' ? noteId(tag) : []));
  return new Set(ids.filter((id, index) => ids.indexOf(id) !== index));
}
const noteId = ({ element }: Tag) => latin1(bytesAt(element, 'ID') ?? new Uint8Array());

/** The text that stands in its place may be empty: then it says nothing. */
const hasSubstitute = (tag: Tag) => saysAny(tag, 'Alt') || textAt(tag.element, 'ActualText') !== undefined;

const levelOf = ({ type }: Tag) => Number(/^H([1-6])$/.exec(type)?.[1] ?? 0);

/** Headings that stand more than one level below the one before them. */
function skippingHeadings(seen: Inspection) {
  const headings = seen.once(tagsOf).all.filter(levelOf);
  return new Set(headings.filter((tag, index) => levelOf(tag) > (index ? levelOf(headings[index - 1] as Tag) : 0) + 1));
}

/** Whether a document numbers the levels of some headings, and leaves those of others to their place in the tree. */
const mixesHeadings = (seen: Inspection) => {
  const types = new Set(seen.once(tagsOf).all.map(({ type }) => type));
  return types.has('H') && [...types].some(type => /^H[1-6]$/.test(type));
};

const unknownType: Pick<Rule<Tag>, 'nameOf' | 'says'> = {
  nameOf: ({ role }) => role || t('sans nom'),
  says: names => t('Balises d’un type inconnu : {names}.', { names: names.join(', ') }),
};

/** Types that came after PDF 1.4, and the one that says most of each there. */
const LATER_TYPES = new Map([
  ...['THead', 'TBody', 'TFoot'].map(type => [type, 'NonStruct'] as const),
  ...['Annot', 'Ruby', 'RB', 'RT', 'RP', 'Warichu', 'WT', 'WP'].map(type => [type, 'Span'] as const),
]);

const rules: readonly Rule<Tag>[] = [
  {
    line: 'tagged',
    asked: { 'A-1': '6.8.3.4', 'A-2': '6.7.3.4', 'A-3': '6.7.3.4', 'UA-1': '7.1' },
    from: 'a',
    isKept: ({ type }) => isStandard(type),
    // Form programs leave some that never got a type.
    mend({ element, role }) {
      if (!role) setEntry(element, 'S', 'NonStruct');
      return !role;
    },
    ...unknownType,
  },
  {
    line: 'tagged',
    asked: { 'A-1': '6.8.3.4' },
    from: 'a',
    isKept: ({ type }, seen) => !LATER_TYPES.has(type) || ![undefined, type].includes(nameAt(seen.once(rolesOf), type)),
    mend({ type }, seen) {
      const { root } = seen.once(tagsOf);
      if (root) setEntry(ensureDict(root, 'RoleMap'), type, LATER_TYPES.get(type));
      return !!root;
    },
    ...unknownType,
  },
  {
    line: 'tagged',
    asked: { 'UA-1': '7.1' },
    isKept: ({ role }, seen) => !isStandard(role) || [undefined, role].includes(nameAt(seen.once(rolesOf), role)),
    nameOf: ({ role }) => role,
    says: names => t('Balises courantes détournées vers un autre type : {names}.', { names: names.join(', ') }),
  },
  {
    line: 'altText',
    asked: { 'UA-1': '7.3' },
    isKept: tag => tag.type !== 'Figure' || hasSubstitute(tag),
    nameOf: pageNameOf,
    says: (names, { length: n }) =>
      t('{n} {n|figure|figures} sans texte de remplacement, page(s) {pages}.', { n, pages: shownList(names) }),
  },
  {
    line: 'altText',
    asked: { 'UA-1': '7.7' },
    isKept: tag => tag.type !== 'Formula' || hasSubstitute(tag),
    nameOf: pageNameOf,
    says: (names, { length: n }) =>
      t('{n} {n|formule|formules} sans texte de remplacement, page(s) {pages}.', { n, pages: shownList(names) }),
  },
  {
    line: 'headings',
    asked: { 'UA-1': '7.4.2' },
    isKept: (tag, seen) => !seen.once(skippingHeadings).has(tag),
    nameOf: pageNameOf,
    says: names =>
      t(
        'Des titres sautent un niveau, page(s) {pages} : chaque niveau suit le précédent, à partir du premier (volet Balises › Propriétés).',
        {
          pages: shownList(names),
        },
      ),
  },
  {
    line: 'headings',
    asked: { 'UA-1': '7.4.4' },
    isKept: ({ kids }) => kids.filter(({ type }) => type === 'H').length < 2,
    nameOf: pageNameOf,
    says: names => t('Une partie a plusieurs titres sans niveau (H), page(s) {pages}.', { pages: shownList(names) }),
  },
  {
    line: 'headings',
    asked: { 'UA-1': '7.4.4' },
    isKept: ({ type }, seen) => type !== 'H' || !seen.once(mixesHeadings),
    nameOf: pageNameOf,
    says: names =>
      t('Des titres sans niveau (H) se mêlent aux titres numérotés (H1 à H6), page(s) {pages}.', {
        pages: shownList(names),
      }),
  },
];

export const tagRules = rulesOf(seen => seen.once(tagsOf).all, rules);

const notesOf = (seen: Inspection) => seen.once(tagsOf).all.filter(({ type }) => type === 'Note');

const noteIds = (seen: Inspection) => new Set(notesOf(seen).map(noteId));

/** Nobody sees these names: a copy or a declaration gives them. */
export const noteRules = rulesOf(notesOf, [
  {
    line: 'notes',
    asked: { 'UA-1': '7.9' },
    isKept: (tag, seen) => noteId(tag) !== '' && !seen.once(sharedNotes).has(noteId(tag)),
    mend(tag, seen) {
      const taken = seen.once(noteIds);
      let number = taken.size;
      while (taken.has(`note${number}`)) number++;
      taken.add(`note${number}`);
      setEntry(tag.element, 'ID', textString(`note${number}`));
      return true;
    },
    nameOf: pageNameOf,
    says: (names, { length: n }) =>
      t('{n} {n|note sans identifiant qui lui|notes sans identifiant qui leur} soit propre, page(s) {pages}.', {
        n,
        pages: shownList(names),
      }),
  },
]);
