import { expect, test } from 'vitest';
import type { Replaced } from './countedItems';
import {
  changedMarks,
  isList,
  itemAfter,
  itemEnded,
  itemsStruck,
  type ListKind,
  listIndent,
  listKind,
  listMark,
  markTyped,
} from './lists';

test.each([
  ['bullet', 1, 0, '• '],
  ['bullet', 9, 4, '· '],
  ['number', 0, 11, '12. '],
  ['number', 2, 27, 'ab. '],
  ['number', 2, 52, 'ba. '],
  ['number', 3, 3, 'iv. '],
  ['number', 3, 39, 'xxxx. '],
] as const)('a %s of level %i in line %i', (kind, level, line, mark) => {
  expect(listMark(kind, level, line)).toBe(mark);
});

const marked = (text: string, kind: ListKind | null, level?: number) =>
  changedMarks(text, kind, level).reduceRight(
    (text, { start, mark, next }) => text.slice(0, start) + next + text.slice(start + mark.length),
    text,
  );

test.each([
  ['un\ndeux\u000etrois', 'bullet', 1, '• un\n• deux\u000e• trois'],
  ['• un\n\n• deux', 'number', 1, '1. un\n\n2. deux'],
  ['1. un\n3) trois', 'number', 1, '1. un\n2. trois'],
  ['• un\ndeux', 'bullet', 2, '– un\n– deux'],
  ['i. un\n  \nii. deux', null, 1, 'un\n  \ndeux'],
] as const)('%j as a list: %s %i', (text, kind, level, expected) => {
  expect(marked(text, kind, level)).toBe(expected);
  if (kind) expect([isList(text, kind, level), isList(expected, kind, level)]).toEqual([false, true]);
});

test('the first line tells what a list is', () => {
  expect(['· a\nb', 'b. a', 'a\n• b', ''].map(listKind)).toEqual(['bullet', 'number', null, null]);
  expect([1, 2, 3, 7].map(listIndent)).toEqual([0, 18, 36, 36]);
});

function pressed(key: typeof itemEnded, before: string) {
  const at = before.indexOf('|');
  const changes = key(before.replace('|', ''), [at, at]);
  return changes?.reduce(
    (text, { start, end, added }, index) => {
      const caret = index === changes.length - 1 ? '|' : '';
      return text.slice(0, start) + added + caret + text.slice(end);
    },
    before.replace('|', ''),
  );
}

test.each([
  ['• un|\n• deux', '• un\n• |\n• deux'],
  ['• un\n• |', '• un\n|'],
  ['1. un|\n2. deux\n3. trois\nfin', '1. un\n2. |\n3. deux\n4. trois\nfin'],
  ['9) un|e ligne\n10) deux', '9) un\n10) |e ligne\n11) deux'],
  ['3. Titre|', undefined],
  ['a) un|\nb) deux\nfin', 'a) un\nb) |\nc) deux\nfin'],
  ['1°) un|\n2°) deux', '1°) un\n2°) |\n3°) deux'],
  ['1° un ;\n2° deux|', '1° un ;\n2° deux\n3° |'],
  ['20° C|\nau plus', undefined],
  ['h. un\ni. deux|', 'h. un\ni. deux\nj. |'],
  ['i. un|\nii. deux', 'i. un\nii. |\niii. deux'],
  ['1. un\n2. |\n3. deux\n4. trois', '1. un\n|\n2. deux\n3. trois'],
  ['1. un|\n2. deux\nLe prix.\n3. Durée', '1. un\n2. |\n3. deux\nLe prix.\n3. Durée'],
  ['2. Durée|\nUn an.\n3. Prix', undefined],
  ['1. Objet\nLa vente.\n2. Durée|\nUn an.', undefined],
  ['1. März: Antrag|\n2. März: Bescheid', undefined],
  ['3. 5. 2027|\n4. 5. 2027', undefined],
  ['01. 44 55|\n02. 44 55', undefined],
  ['une ligne|', undefined],
  ['|• un', undefined],
])('Enter in %j gives %j', (before, after) => {
  expect(pressed(itemAfter, before)).toBe(after);
});

test.each([
  ['1. un\n2. |\n3. deux', '1. un\n|\n2. deux'],
  ['1. un\n2. |et\n3. deux', '1. un\n|et\n2. deux'],
  ['1. |Objet\nLa vente.\n2. Durée', undefined],
  ['1. un\n2. d|eux', undefined],
])('Backspace in %j gives %j', (before, after) => {
  expect(pressed(itemEnded, before)).toBe(after);
});

test.each([
  ['1. un\n[2. deux\n]3. trois\n4. quatre', '1. un\n2. trois\n3. quatre'],
  ['[1. un\n]2. deux\nfin', '1. deux\nfin'],
  ['[a) un\nb) deux\n]c) trois', 'a) trois'],
  ['1. un[ et\n2. deux] ou\n3. trois', '1. un ou\n2. trois'],
  ['1. un[\n]2. deux\n3. trois', '1. undeux\n2. trois'],
  ['• un[\n]• deux', '• undeux'],
  ['Le prix de[\n]12. Mai', undefined],
  ['1. un\n[\n]2. deux', undefined],
  ['[2. Durée\n]Un an.\n3. Prix', undefined],
  ['[Un\n]deux', undefined],
])('%j goes on as %j', (marked, after) => {
  const [from, to] = [marked.indexOf('['), marked.indexOf(']') - 1];
  const before = marked.replace(/[[\]]/g, '');
  const changes = itemsStruck(before, [from, to]);
  expect(changes?.reduce((text, { start, end, added }) => text.slice(0, start) + added + text.slice(end), before)).toBe(
    after,
  );
});

/** As the advanced editor does it, key by key. */
function typedFrom(paper: string, text = '', below = '') {
  let [caret, given] = [text.length, [0, 0] as readonly [number, number]];
  let all = text + below;
  const replace = (changes: readonly Replaced[]) => {
    for (const { start, end, added } of changes) all = all.slice(0, start) + added + all.slice(end);
  };
  for (const key of paper) {
    const changes = key === '\n' && itemAfter(all, [caret, caret]);
    const { start, added } = (changes || []).at(-1) ?? { start: caret, added: key };
    replace(changes || [{ start, end: caret, added }]);
    caret = start + added.length;
    if (changes) given = [start + 1, caret];
    const own = key !== '\n' && given[0] < given[1] && markTyped(all, given, caret);
    if (!own) continue;
    replace(own);
    caret -= given[1] - given[0];
    given = [0, 0];
  }
  return all;
}

test.each([
  'a) l’identité ;\nb) le prix ;\nc) la date.',
  '1. Objet\n2. Durée\n3. Prix',
  'i) un\nii) deux\niii) trois',
  '– un\n– deux\n• trois',
  '-un\n- deux\n-trois',
  '- un\n-deux',
  'a)\tun\nb)\tdeux',
  'Article 5\nArticle 6',
  '1. Parties\na) le vendeur\nb) l’acheteur\n2. Prix',
  'a) garanties :\n1. le gage\n2. la caution\nb) prix',
  '– un\n– deux\n1. Objet\n2. Prix',
  '1. – Objet\n2. – Durée',
  '– un\n1. Maintenance\n2. Augmentation\n3. Sept chaises',
])('a list that is typed with all its marks has each of them once: %j', paper => {
  expect(typedFrom(paper)).toBe(paper);
});

test.each([
  ['• 1. Mai: Antrag\n3. Mai: Bescheid', '• 1. Mai: Antrag\n• 3. Mai: Bescheid'],
  ['– page 2\np. 12', '– page 2\n– p. 12'],
  ['1. a) un\nb) deux', '1. a) un\n2. b) deux'],
  ['a) un\ndeux', 'a) un\nb) deux'],
])('what is no mark of its own comes after that of the list: %j', (paper, expected) => {
  expect(typedFrom(paper)).toBe(expected);
});

test('items below an item count on from it, and not from one of another list', () => {
  expect(typedFrom('\nb) ici', 'a) un', '\nb) deux')).toBe('a) un\nb) ici\nc) deux');
  expect(typedFrom('\na) ici', '1. un', '\n2. deux')).toBe('1. un\na) ici\n2. deux');
});

test('items around a text tell that it is one of a list, and how it counts', () => {
  const added = (text: string, above: string, below: string, printed = '') =>
    itemAfter(text, [text.length, text.length], { above, below, printed })?.at(-1)?.added;
  expect(added('2. deux', '1. un', 'fin')).toBe('\n3. ');
  expect(added('i) neuf', 'h) huit', '')).toBe('\nj) ');
  expect(added('2. Titre', 'Un texte.', 'Un autre.')).toBeUndefined();
  expect(added('1. Titre', '', 'Un texte.')).toBe('\n2. ');
  expect(added('1. Titre', '', 'Un texte.', '1. Titre')).toBeUndefined();
});
