// Personal data is told by the form in which it is written: a misread digit must not save an account number. Check digits
// count only where the form alone would fit any number.
import { isCardNumber, passesLuhn, rest97 } from '../forms/checkDigits';
import type { RedactPatternId } from './redactPatterns';

/** Between the groups of a number; also where a line ends within it. */
const GAP = String.raw`(?:\s{0,2}[./-]?\s{0,2})`;
/** A digit, or a letter that is read in its place on scans. */
const DIGIT = '[0-9OoQIlSBZ]';
const PAIR = String.raw`${DIGIT}\n?${DIGIT}`;
const NO_LETTER_BEFORE = String.raw`(?<![\p{L}\d])`;
const NO_LETTER_AFTER = String.raw`(?![\p{L}\d])`;

const digitsOf = (found: string) => found.replace(/\D/g, '');
/** Of its digits one may be read as a letter, but a word is none. */
const isNumber = (found: string) => found.replace(/\P{L}/gu, '').length <= 1;

/** Between the parts of a date; a line may end there. */
const DATE_SIGN = String.raw`(?:[/-]\n?|\.)`;
const MONTHS = 'janvier|f[ée]vrier|mars|avril|mai|juin|juillet|ao[ûu]t|septembre|octobre|novembre|d[ée]cembre';
/** Written by its year, a date is no beginning of the number behind it. */
const WHOLE_DATE = /(?<!\d)\d{1,2}([/.-])\d\d\1(?:19|20)\d\d\s/;
/** Nor is it the end of one: "09 01/12/2026" are the cents of an amount and the day of the next one. */
const DATE_BEHIND = /\s\d\d([/.-])\d\d\1(?:19|20)\d\d$/;
const [DAY, MONTH] = ['(?:0?[1-9]|[12]\\d|3[01])', '(?:0?[1-9]|1[0-2])'];

/** The lengths of account numbers by their countries. */
const IBAN_LENGTHS = Object.entries({
  15: 'NO',
  16: 'BE',
  18: 'DK FO FI GL NL SD',
  19: 'MK SI',
  20: 'AT BA EE KZ LT LU XK',
  21: 'CH HR LI LV',
  22: 'BG BH CR DE GB GE IE ME RS VA',
  23: 'AE GI IL IQ TL',
  24: 'AD CZ ES MD PK RO SA SE SK TN VG',
  25: 'PT',
  26: 'IS TR',
  27: 'FR GR IT MC SM',
  28: 'AL AZ BY CY DO GT HU LB MA PL SV',
  29: 'BR EG PS QA UA',
  30: 'JO KW MU',
  31: 'MT SC',
});
/** A lost or doubled character doesn't save one, nor a misread country when the rest stands in groups of four. */
const IBAN = [
  ...IBAN_LENGTHS.map(([length, countries]) => {
    const rest = Number(length) - 4;
    const names = countries.replace(/(.)(.)( |$)/g, '$1 ?$2|').slice(0, -1);
    // Neither the end of “Mairie” or “mairie.fr” is a country, nor the beginning of “SIRET” two digits.
    const country = `(?:${names}|(?:(?<![\\p{Ll}.])|(?<=iban))(?:${names.toLowerCase()}))`;
    return `${country}${GAP}(?!\\p{L}{3})${DIGIT}\\s?${DIGIT}(?:${GAP}[A-Z\\d]){${rest - 1},${rest}}[A-Z\\d]{0,8}`;
  }),
  `(?=[A-Z\\d]?[A-Z])[A-Z\\d]{2}${PAIR}(?: ?[A-Z\\d]{4}){3,7}(?: ?[A-Z\\d]{1,3}(?![A-Z\\d]))?`,
].join('|');

/** A narrow column may break its first name anywhere, and its end before the point or behind one letter. */
const DOMAIN = String.raw`(?:[\p{L}\d-]{1,63}\n)?(?:[\p{L}\d-]{1,63}\n?\.(?:\n(?=\p{Ll}))?){1,8}\p{L}(?:\p{L}|\n\p{Ll})\p{L}{0,22}`;

/**
 * The point of « jean.dupont » may end a line. One before « jeanne.martin@ » ends a sentence, and so does that of « Merci. »: a
 * redaction must not take the last word of that.
 */
const POINT = String.raw`\.(?:\n(?![\p{L}\d]+\.[\p{L}\d]|(?<=(?<![\p{L}\d._%+-])\p{Lu}\p{Ll}+\.\n)\p{Ll}))?`;

interface Form {
  source: string;
  flags?: string;
  /** What the form alone can't tell. */
  holds?: (found: string, before: string) => boolean;
}

const FORMS: Record<RedactPatternId, readonly Form[]> = {
  phone: [
    {
      source: String.raw`(?<![\d+])(?:(?:\+|00)(?:33|262|59[046])${GAP}(?:\(0\)${GAP})?|(?:0|(?<!\p{L})O)\n?)[1-9Il](?:${GAP}${PAIR}){4}(?!\d)`,
      holds: (found, before) =>
        isNumber(found) && !WHOLE_DATE.test(before.slice(-3) + found) && !DATE_BEHIND.test(found),
    },
    // Other countries group their digits as they like: the sign tells.
    { source: String.raw`\+[1-9](?:[\s./()-]{0,3}\d){8,14}(?!\d)` },
  ],
  email: [
    {
      source: String.raw`(?<![\p{L}\d._%+-])(?:[\p{L}\d%'&$!#*/=?^{}|~]|${POINT}|[+-]\n?|_(?:(?<=[\p{L}\d]_)\n)?){1,64}[ \n]?\(?@[ \n]?${DOMAIN}`,
    },
  ],
  iban: [
    {
      source: `(?:(?<![\\p{Lu}\\d])|(?<=IBAN))(?:${IBAN})`,
      holds: found => digitsOf(found).length >= 10,
    },
  ],
  nir: [
    {
      source: String.raw`${NO_LETTER_BEFORE}(?:[12Il]|[3478](?=[\s.-]))${GAP}${PAIR}${GAP}${PAIR}${GAP}(?:${PAIR}|2[AB])${GAP}${DIGIT}{3}${GAP}${DIGIT}{3}(?:[\s./-]{0,3}(?:cl[ée][\s:]{0,3})?${PAIR})?${NO_LETTER_AFTER}`,
      flags: 'i',
      holds: found => isNumber(found.replace(/cl[ée]/i, '').replace(/2[AB]/i, '')),
    },
  ],
  nirForeign: [
    // Belgium, where the dots and the stroke tell.
    { source: String.raw`(?<!\d)\d\d\.\d\d\.\d\d\s?-\s?\d{3}[.\s]\d\d(?!\d)` },
    {
      source: String.raw`(?<!\d)\d\d[ .-]?\d\d[ .-]?\d\d[ .-]?\d{3}[ .-]?\d\d(?!\d)`,
      holds(found) {
        const [born, key] = [digitsOf(found).slice(0, 9), Number(digitsOf(found).slice(9))];
        return [born, `2${born}`].some(digits => 97 - rest97(digits) === key);
      },
    },
    // Switzerland.
    { source: String.raw`(?<!\d)756${GAP}\d{4}${GAP}\d{4}${GAP}\d\d(?!\d)` },
    // Luxembourg: it begins with the day of birth.
    { source: String.raw`(?<!\d)(?:19|20)\d\d ?(?:0[1-9]|1[0-2]) ?(?:0[1-9]|[12]\d|3[01]) ?\d{3} ?\d\d(?!\d)` },
    {
      // Canada. French companies have numbers of the same form and sum.
      source: String.raw`(?<!\d[ .-]?)[1-79]\d\d(?<gap>[ -])\d{3}\k<gap>\d{3}(?![ .-]?\d)`,
      holds: (found, before) => passesLuhn(digitsOf(found)) && !/(?:SIREN|RCS|R\.C\.S)[^\d]{0,30}$/i.test(before),
    },
  ],
  card: [
    { source: String.raw`(?<!\d|[A-Z]{2}\d\d(?: ?[A-Z\d]{4}){0,6} )[2-6]\d{3}(?:[\s.-]{1,2}\d{4}){3}(?!\d)` },
    { source: String.raw`(?<!\d)3[47]\d\d[\s.-]{1,2}\d{6}[\s.-]{1,2}\d{5}(?!\d)` },
    { source: String.raw`(?<!\d)[2-6](?:\n?\d){12,18}(?!\d)`, holds: found => isCardNumber(digitsOf(found)) },
  ],
  date: [
    { source: String.raw`(?<!\d)${DAY}${DATE_SIGN}${MONTH}${DATE_SIGN}(?:\d{4}|\d\d)(?!\d)` },
    { source: String.raw`(?<!\d)(?:19|20)\d\d${DATE_SIGN}${MONTH}${DATE_SIGN}${DAY}(?!\d)` },
    { source: String.raw`(?<!\d)(?:1\s?er|${DAY})\s{1,2}(?:${MONTHS})\s{1,2}\d{4}(?!\d)`, flags: 'i' },
  ],
  postal: [
    {
      source: String.raw`(?<![\p{L}\d])(?!00)\d{5}\s{1,2}(?:(?:L[aeo]s?|L[AEO]S?|Saint|Sainte|SAINT|SAINTE|Ste?|STE?)\s|L['’])?\p{Lu}[\p{L}'’-]+(?:\s(?:en|sur|sous|l[eè]s|de|du|des|la|le|les|et|aux?|EN|SUR|SOUS|L[EÈ]S|DE|DU|DES|LA|LE|LES|ET|AUX?)\s(?:(?:la|le|les|LA|LE|LES)\s)?\p{Lu}[\p{L}'’-]+)*(?:\s(?:CEDEX|Cedex)(?:\s\d{1,2}(?!\d))?)?`,
    },
  ],
};

const LETTER = String.raw`\p{L}`;
const SIGNS = new Map([
  ['A', LETTER],
  ['9', String.raw`\d`],
  ['O', String.raw`[\p{L}\d]`],
  ['X', '[^]'],
  [' ', String.raw`\s+`],
]);

/** A number or a word that only begins or ends like the mask is another one. */
function formOfMask(mask: string): Form {
  const signs = Array.from(
    mask
      .trim()
      .replace(/\s+/g, ' ')
      .replace(/[‐‑‒–—−]/g, '-'),
  );
  const edge = (sign = '') => (sign === 'X' ? undefined : SIGNS.get(sign));
  const [first, last] = [edge(signs[0]), edge(signs.at(-1))];
  const source = signs
    .map(sign => SIGNS.get(sign) ?? sign.replace(/[.*+?^${}()|[\]\\]/g, '\\$&'))
    .join('')
    // A line may end within it.
    .replace(/[-/]/g, String.raw`$&\n?`);
  return { source: `${first ? `(?<!${first})` : ''}${source}${last ? `(?!${last})` : ''}`, flags: 'i' };
}

export interface PatternPlace {
  /** In the text; the end is excluded. */
  start: number;
  end: number;
  pattern: RedactPatternId | 'mask';
}

const made = new Map<string, RegExp>();

/** Looks at every place of a text: a number that seems to begin too early must not save the end of the true one. */
function expressionOf({ source, flags = '' }: Form) {
  const key = flags + source;
  const expression = made.get(key) ?? new RegExp(`(?=(${source}))`, `gu${flags}`);
  made.set(key, expression);
  return expression;
}

/** What stands letter by letter in the boxes of a form. */
const IN_BOXES = /(?<![\p{L}\d])[A-Z\d+](?:\s{1,2}[A-Z\d/.-]){7,}(?![\p{L}\d])/gu;
/** The digits of a scale below a drawing, which would pass for a telephone number. */
const SCALE = '0123456789';

/** Unseen characters, such as where a web page lets an address break. */
const UNSEEN = /\p{Cf}/u;

/**
 * In the order of the text; what lies within another one is left out. In a mask A is a letter, 9 a digit, O one of both and
 * X anything. A line feed tells where a line ends.
 */
export function findPatterns(
  text: string,
  ids: readonly RedactPatternId[],
  masks: readonly string[] = [],
): PatternPlace[] {
  // Some fonts call their hyphen a soft one.
  const written = text.replace(/[\u00ad‐‑‒–—−]/g, '-');
  if (!UNSEEN.test(written)) return findInPlain(written, ids, masks);
  const at = written.split('').flatMap((unit, index) => (UNSEEN.test(unit) ? [] : index));
  const plain = at.map(index => written.charAt(index)).join('');
  const joined = findInPlain(plain, ids, masks).map(({ start, end, pattern }) => ({
    start: at[start] as number,
    end: (at[end - 1] as number) + 1,
    pattern,
  }));
  // Unseen characters may also be all that parts two numbers.
  return outermost([...joined, ...findInPlain(written, ids, masks)]);
}

function findInPlain(plain: string, ids: readonly RedactPatternId[], masks: readonly string[]): PatternPlace[] {
  const asked = [
    ...ids.flatMap(id => FORMS[id].map(form => ({ form, pattern: id }))),
    ...masks.flatMap(mask => (mask.trim() ? { form: formOfMask(mask), pattern: 'mask' as const } : [])),
  ];
  const placesIn = (text: string) =>
    asked.flatMap(({ form, pattern }) =>
      Array.from(text.matchAll(expressionOf(form))).flatMap(({ 1: found = '', index }): PatternPlace[] =>
        form.holds && !form.holds(found, text.slice(Math.max(index - 40, 0), index))
          ? []
          : [{ start: index, end: index + found.length, pattern }],
      ),
    );
  const places = placesIn(plain);
  for (const { 0: boxes, index } of plain.matchAll(IN_BOXES)) {
    const whole = boxes.replace(/\s/g, '');
    if (whole === SCALE) continue;
    const at = Array.from(boxes.matchAll(/\S/g), sign => index + sign.index);
    for (const { start, end, pattern } of placesIn(whole))
      places.push({ start: at[start] as number, end: (at[end - 1] as number) + 1, pattern });
  }
  return outermost(places);
}

/** In the order of the text, without those that lie within another one. */
export function outermost(places: readonly PatternPlace[]): PatternPlace[] {
  let end = 0;
  return places
    .toSorted((a, b) => a.start - b.start || b.end - a.end)
    .filter(place => {
      const isNew = place.end > end;
      end = Math.max(end, place.end);
      return isNew;
    });
}
