import type { NumberFormat } from './fieldFormats';
import { separatorsOf } from './separators';

type Style = Pick<NumberFormat, 'decimals' | 'separators'> & { currency?: string };

/** "1.234" is a thousand and more to some, and hardly more than one to others. */
export const AMBIGUOUS = Symbol('ambiguous');

const EUROS = /€|\beur(?:os?)?\b/i;

/**
 * A typed number, kept as readers do: with a point and without grouping, "1250.5". Undefined for what is none. French
 * and other writings are understood whatever the separators of the field are, as long as they can mean one thing only.
 */
export function readTypedNumber(typed: string, style: Style): string | typeof AMBIGUOUS | undefined {
  const { currency = '' } = style;
  const bare = typed
    .replace(currency, '')
    .replace(!currency || currency.includes('€') ? EUROS : '', '')
    .trim();
  // Longer ones are no numbers, and take long to search.
  if (bare.length > 40) return undefined;
  const inside = bare.startsWith('(') && bare.endsWith(')') ? bare.slice(1, -1).trim() : undefined;
  const unsigned = inside ?? bare.replace(/^[-+−–]\s*/, '');
  const isNegative = inside !== undefined || /^[-−–]/.test(bare);
  const digits = readDigits(unsigned.replace(/\s/g, ' ').replace(/’/g, "'"), style);
  return typeof digits === 'string' && isNegative && digits !== '0' ? `-${digits}` : digits;
}

function readDigits(text: string, style: Style) {
  const [, before = '', mark = '', after = ''] = /^(.*)([.,])(\d*)$/.exec(text) ?? [];
  // Of several it is none: "1.234.567".
  const isPoint = mark !== '' && !before.includes(mark);
  const [whole, decimals] = isPoint ? [before, after] : [text, ''];
  if (after.length === 3 && /^[1-9]\d{0,2}$/.test(before)) {
    const [thousands, point] = separatorsOf(style);
    const hasThousandths = style.decimals > 2;
    if (mark !== (hasThousandths ? point : thousands)) return AMBIGUOUS;
    return hasThousandths ? plain(whole, decimals) : before + after;
  }
  const isSound = /^\d*$/.test(whole) || /^\d{1,3}([.,' ])\d{3}(?:\1\d{3})*$/.test(whole);
  return isSound && /\d/.test(text) ? plain(whole.replace(/\D/g, ''), decimals) : undefined;
}

const plain = (whole: string, decimals: string) => {
  const kept = decimals.replace(/0+$/, '');
  return (whole.replace(/^0+/, '') || '0') + (kept && `.${kept}`);
};

const ANY: Style = { decimals: 2, separators: 3 };

/**
 * The number that an answer says, NaN for none. Answers are plain, "1.234" is little more than one; but files and other
 * programs may have written them in the `format` of their field.
 */
export function parseNumber(text: string, format: Style = ANY): number {
  if (/^[-+]?[\d.]+(?:e[-+]?\d+)?$/i.test(text)) {
    const number = Number(text);
    if (!Number.isNaN(number)) return number;
  }
  const typed = readTypedNumber(text, format);
  return Number(typed === AMBIGUOUS ? text.replace(',', '.') : typed);
}
