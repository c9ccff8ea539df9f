import { COLUMNS, type Row } from './rows.ts';

type Rule = readonly [fault: RegExp, advice: string];

const EVERYWHERE: Rule[] = [
  [/^$/, 'is missing'],
  [/[\u00a0\u2007\u202f\u2060]/, 'has a no-break space: write an ordinary one'],
  [/\.\.\./, 'has three points: write …'],
];
// After a word: texts also list such characters, as in < > : " | ? *
const NO_SPACE: Rule = [/(^|[\p{L}\p{N}}”“»).…])\s[:;?!](?=\s|$)/u, 'has a space before : ; ? or !'];

const TYPOGRAPHY: Record<keyof typeof COLUMNS, Rule[]> = {
  fr: [
    [/[^\s(][:?!](?=[\s»)]|$)|[^\s\d];(?=\s|$)/, 'needs a space before : ; ? and !'],
    [/«[\p{L}\p{N}{]|[\p{L}\p{N}}.…]»/u, 'needs a space inside « »'],
    [/[\d}]%/, 'needs a space before %'],
    [/[“”„]/, 'quotes with « »'],
  ],
  // A comma follows where a text lists « and » as characters.
  en: [NO_SPACE, [/[«»](?!,)|„/, 'quotes with “ ”']],
  de: [NO_SPACE, [/[«»](?!,)|”/, 'quotes with „ “']],
  es: [NO_SPACE, [/[“”„]|«\s|\s»(?!,)/, 'quotes with « », without a space inside']],
};

/** The faults in the writing of a row. */
export function checkRow(row: Row): string[] {
  if (row.length !== 4) return ['a row has four texts: French, English, German, Spanish.'];
  const [french] = row;
  return Object.entries(COLUMNS).flatMap(([language, column]) => {
    const text = row[column];
    const advice = [...EVERYWHERE, ...TYPOGRAPHY[language as keyof typeof COLUMNS]]
      .filter(([fault]) => fault.test(text))
      .map(([, advice]) => advice);
    if (text && placeholders(text).join() !== placeholders(french).join())
      advice.push(`has other placeholders than the French ${placeholders(french).join(' ') || 'text, which has none'}`);
    if (text && outerSpaces(text) !== outerSpaces(french))
      advice.push('begins and ends with the spaces of the French text');
    return advice.map(advice => `« ${text || french} » (${language}) ${advice}.`);
  });
}

/** The values that a text shows. */
const placeholders = (text: string) => (text.match(/\{\w+\}/g) ?? []).sort();

/** What a text needs to know: also the numbers that choose its words, as in {n|page|pages}. */
export const valuesOf = (text: string) => Array.from(text.matchAll(/\{(\w+)[}|]/g), ([, name = '']) => name);

/** Where a piece joins its neighbours. French alone has a space there before : ; ? ! and inside « ». */
const outerSpaces = (text: string) => [/^\s(?![:;?!»])/.test(text), /(?<!«)\s$/.test(text)].join();
