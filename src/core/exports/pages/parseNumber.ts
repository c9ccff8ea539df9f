import { languageOfText } from '../../ocr/languages/languageOfText';

export interface SheetNumber {
  value: number;
  format: NumberFormat;
  /** The raised number of a note beside it. */
  note?: string;
  /** The currency, but for euros, on the side where it stands. */
  before?: string;
  after?: string;
}

export type NumberFormat = 'number' | 'percent' | 'euro';

/** What stands before the decimals. In "1,234" and "1.234" nothing else tells. */
export type DecimalSign = ',' | '.';

const LONGEST = 30;
/** Spreadsheets keep no more, and fill up with zeros. */
const MOST_DIGITS = 15;
/** Spreadsheets show it as a power of ten. Codes of goods are written so, but no amounts. */
const LONG_CODE = /^\d{12,}$/;
/** A number with a plus, as many digits and no decimals is a telephone's. */
const PHONE_DIGITS = 8;

const CURRENCY = '€|EUR|\\$|£|CHF|USD|GBP';
const AROUND = new RegExp(
  `^(\\()? ?([-+])? ?(${CURRENCY})? ?([-+])? ?(\\d(?:[\\d .,']*\\d)?) ?(${CURRENCY}|%)? ?(-)? ?(\\))?$`,
);

/** Of a note, before an amount or behind it. */
const NOTE = /^([⁰¹²³⁴-⁹]+)\s*|\s*([⁰¹²³⁴-⁹]+)\s*$/;
/** Other raised digits may be a power, as in « 10³ », or the cents of a price, as in « 129⁹⁹ € ». */
const [NOTED, NOTED_ONCE] = [/\d[.,]\d\d?\D*$/, /\d{3}\D*$|[€%]/];

/** The number that a text is as a whole, as the French, the English, the Germans and the Swiss write it. */
export function parseNumber(text: string, decimal: DecimalSign = ','): SheetNumber | null {
  const [found, before, after] = NOTE.exec(text) ?? [];
  if (found) {
    const note = before ?? after ?? '';
    const amount = text.replace(found, '');
    const number =
      NOTED.test(amount) || (note.length === 1 && NOTED_ONCE.test(amount)) ? parsePlain(amount, decimal) : null;
    return number && { ...number, note };
  }
  return parsePlain(text, decimal);
}

function parsePlain(text: string, decimal: DecimalSign): SheetNumber | null {
  const plain = plainSigns(text);
  if (plain.length > LONGEST) return null;
  const [, open, before, currency, between, digits = '', unit, after, close] = AROUND.exec(plain) ?? [];
  const sign = before ?? between;
  if (!digits || !open !== !close || (sign && (after || (before && between)))) return null;
  const isAmount = /[.,]\d\d?$/.test(digits);
  if (after && !isAmount) return null;
  const count = digits.replace(/\D/g, '').length;
  if (count > MOST_DIGITS || LONG_CODE.test(digits)) return null;
  if (sign === '+' && count >= PHONE_DIGITS && !isAmount) return null;

  const written = withPoint(digits, decimal);
  if (written === null) return null;
  const isPercent = unit === '%';
  const isNegative = !!open !== (sign === '-' || !!after);
  // Divided by 100, 0.57 would no longer be what it was.
  const value = Number(isPercent ? `${written}e-2` : written);
  const isEuro = [currency, unit].some(name => name === '€' || name === 'EUR');
  return {
    value: isNegative && value ? -value : value,
    format: isPercent ? 'percent' : isEuro ? 'euro' : 'number',
    ...(!isEuro && currency && { before: currency.replace(/\p{L}$/u, '$& ') }),
    ...(!isEuro && !isPercent && unit && { after: ` ${unit}` }),
  };
}

/** « (753,18) € » and « 753,18- € » are « (753,18 €) » and « 753,18 €- ». */
const UNIT_BEHIND = new RegExp(`^(\\(?\\d.*\\d)(-|\\)) ?(${CURRENCY})$`);

const plainSigns = (text: string) =>
  text
    .replace(/[\xa0\u2009\u202f]/g, ' ')
    .replace(/[−–]/g, '-')
    .replace(/’/g, "'")
    .trim()
    .replace(UNIT_BEHIND, '$1 $3$2');

const GROUPS = "[1-9]\\d{0,2}([ .,'])\\d{3}(?:\\1\\d{3})*";
const GROUPED = new RegExp(`^${GROUPS}$`);
const GROUPED_DECIMALS = new RegExp(`^${GROUPS}([.,])(\\d+)$`);

/** Only digits and a point, or null. A zero in front says that it is a code. */
function withPoint(digits: string, decimal: DecimalSign): string | null {
  if (/^0[^.,]/.test(digits)) return null;
  const [, separator, sign, decimals = ''] = GROUPED_DECIMALS.exec(digits) ?? [];
  if (sign && sign !== separator) {
    return `${digits.slice(0, -decimals.length - 1).replace(/\D/g, '')}.${decimals}`;
  }
  const group = GROUPED.exec(digits)?.[1];
  const isOnce = group && digits.split(group).length === 2;
  if (group && !(isOnce && group === decimal)) return digits.replace(/\D/g, '');
  return /^\d+(?:[.,]\d+)?$/.test(digits) ? digits.replace(',', '.') : null;
}

/** "$12,500" and "1,234,567" have no decimals, but tell how theirs would be written. So does "08/25/2026". */
const ENGLISH = /^\D*(?:[$£]\d{1,3},\d{3}|\d{1,3}(?:,\d{3}){2,}|(?:0?[1-9]|1[0-2])\/(?:1[3-9]|2\d|3[01])\/\d{4})\D*$/;
const WORDS_READ = 2000;
/** "21.06" and "21.06.26" are days, however amounts are written. */
const DAY = /^\D*(?:0[1-9]|[12]\d|3[01])\.(?:0[1-9]|1[0-2])(?:\.\d\d|\.\d{4})?\D*$/;

/** « 2.11 » may be the number of an item or of a clause, and tells nothing alone. */
const ITEM = /^[^\d$£€]*[1-9]\d?\.(?!00)\d\d[^\d$£€]*$/;

/** How many amounts have their two decimals after a point, and after a comma, and what may be either an amount or an item. */
function countSigns(texts: readonly string[]) {
  const counts = { points: 0, commas: 0, items: 0 };
  for (const text of texts) {
    const sign = DAY.test(text) ? undefined : /^[^\p{L}]*\d([.,])\d\d\D*$/u.exec(text)?.[1];
    if (sign === ',') counts.commas++;
    else if (ITEM.test(text)) counts.items++;
    else if (sign || ENGLISH.test(text)) counts.points++;
  }
  return counts;
}

/** How most amounts of a document are written that have two decimals. Where none tells, its language does. */
export function decimalSignOf(texts: readonly string[]): DecimalSign {
  const { points, commas, items } = countSigns(texts);
  if (points !== commas) return points > commas ? '.' : ',';
  const language = languageOfText(texts.slice(0, WORDS_READ).join(' '));
  return language === 'eng' || (!language && items > commas) ? '.' : ',';
}

/** On a page of it. */
const ENOUGH = 3;

/** How all amounts of a page are written: among joined invoices, one may be English. */
export function ownDecimalSign(texts: readonly string[]): DecimalSign | undefined {
  const { points, commas, items } = countSigns(texts);
  if (points && points + items >= ENOUGH && !commas) return '.';
  return commas >= ENOUGH && !points ? ',' : undefined;
}
