import { expect, test } from 'vitest';
import { countOnward, type ListText, marksAlone } from './listOnward';

/** "> " is set in, "*" bold, and "|" begins a page. */
function texts(written: string[]): ListText[] {
  let page = 0;
  return written.map(text => {
    if (text.startsWith('|')) page += text.lastIndexOf('|') + 1;
    const [, signs = ''] = /^\|*([>*]*)/.exec(text) ?? [];
    const look = { left: signs.includes('>') ? 90 : 70, size: 12, bold: signs.includes('*') };
    return { text: text.replace(/^[|>*\s]+/, ''), page, lookOf: () => look };
  });
}

/** The one that is followed by what becomes of it has changed. */
function counted(...written: (string | [string, after: string, printed?: string])[]) {
  const at = written.findIndex(text => typeof text !== 'string');
  const all = texts(written.map(text => (typeof text === 'string' ? text : text[0])));
  const [own] = all.splice(at, 1) as [ListText];
  const [, after, printed = own.text] = written[at] as [string, string, string?];
  const result = countOnward(own, marksAlone(after), printed, all.slice(0, at), all.slice(at));
  if (result?.keptFrom) return result.keptFrom;
  return [...(result?.texts.values() ?? [])].map(text => text.replace(/\s.*?(\n|$)/g, ' ').trim()).join(' ');
}

test.each([
  ['on its page', [['1. un', '1. un\n2. et'], '2. deux', '3. trois\n4. quatre', 'fin'], '3. 4. 5.'],
  ['on others', ['4. a', ['5. b', '5. b\n6. '], 'Page 4', '|Étude', '6. c', '7. d', '|8. e'], '7. 8. 9.'],
  ['after other texts', [['1. a', '1. a\n2. b'], 'Un an.', '>1. x', '>2. y', '2. c', 'Fin.', '3. d'], '3. 4.'],
  ['numbers with a ring', [['1°) un', '1°) un\n2°) et'], '2°) deux', '3°) trois'], '3°) 4°)'],
  ['letters', [['a) un', 'a) un\nb) et\nc) puis'], 'b) deux'], 'd)'],
  ['within an item', [['1. A\na) un', '1. A\na) un\nb) et'], '>b) deux', '2. B'], 'c)'],
  ['without the last items', [['1. un\n2. et', '1. un'], '3. deux'], '2.'],
  ['without a whole one', ['9. a', ['10. b', ''], '11. c', '|12. d'], '10. 11.'],
  ['without the first', ['Titre', ['i) un', ''], 'ii) deux', 'iii) trois'], 'i) ii)'],
  ['with one written anew', ['1. a', ['', '2. b', '2. x'], '2. c'], '3.'],
  ['with a number written by hand', ['2. a', ['Un an.', 'Un an.\n3. b'], '3. c'], '4.'],
  ['beside an earlier one', ['a) x', 'b) y.', 'On paie :', ['a) u', 'a) u\nb) v'], 'b) w', 'c) z'], 'c) d)'],
  ['past an amount', [['8. a', '8. a\n9. b'], '9. c', '12. 500 €', '10. d', '11. e', '12. f'], '10. 11. 12. 13.'],
  ['only as far as they follow each other', [['1. a', '1. a\n2. b'], '2. c', '5. d'], '3.'],
])('a list counts on %s', (_, written, expected) => {
  expect(counted(...(written as Parameters<typeof counted>))).toBe(expected);
});

test.each([
  ['a date', [['1. un', '1. un\n2. et'], '2. März: Antrag'], ''],
  ['after other letters', [['1. un', '1. une'], '2. deux'], ''],
  ['after a line without a number', [['1. un', '1. un\net encore'], '2. deux'], ''],
  ['where one number is written by hand', [['5. a', '6. a'], '6. b'], ''],
  ['where a text loses its number', [['5. a', '4 bis. a'], '6. b'], ''],
  ['another list', [['3. a', '3. a\n4. b'], 'Titre', '1. x', '2. y', '3. z', '4. zz'], ''],
  ['one that is set in', [['>3. a', '3. a\n4. b'], '3. B', '>1. x', '4. C'], ''],
  ['headings in bold', ['*3. A', ['3. a', '3. a\n4. b'], '*4. B'], ''],
  ['text that is far away', [['1. a', '1. a\n2. b'], '||||2. c'], ''],
  ['a new list within an item', ['1. a', ['2. b :', '2. b :\n1. x\n2. y'], '3. c'], ''],
  ['after one that was there twice', ['4. a', '5. b', ['5. c', ''], '6. d'], ''],
])('no number changes of %s', (_, written, expected) => {
  expect(counted(...(written as Parameters<typeof counted>))).toBe(expected);
});

test.each([
  ['either of two lists', ['3. A', 'On paie :', '1. a', '2. b', ['3. c', '3. c\n4. d'], '4. B'], '4.'],
  ['a number that is there twice', [['1. a', '1. a\n2. b'], '2. c', '3. d', 'Texte', '3. e'], '2.'],
  ['numbers with parts', [['5. a', '5. a\n6. b'], '6. c', '6.1 d'], '6.'],
])('all numbers stay where they may belong to %s, and one hears of it', (_, written, expected) => {
  expect(counted(...(written as Parameters<typeof counted>))).toBe(expected);
});
