import { DEFAULT_NUMBER_FORMAT } from '../formats/fieldFormats';
import { readTypedNumber } from '../formats/parseNumber';
import { IMPOSSIBLE, readDate } from '../formats/readDate';

/** How a text is typed. The data of a form has numbers with a point, and dates as "2026-12-24". */
export type TypedKind = 'text' | 'number' | 'date';

/** A thousandth, which few type, is told from a thousand by its comma. */
const NUMBERS = { ...DEFAULT_NUMBER_FORMAT, decimals: 3 };

/** What the form's data gets. Whatever is neither number nor date stays as it was typed. */
export function storedAnswer(kind: TypedKind, typed: string): string {
  if (kind === 'number') {
    const number = readTypedNumber(typed, NUMBERS);
    return typeof number === 'string' ? number : typed;
  }
  const date = kind === 'date' && readDate('dd/mm/yyyy', typed);
  if (!date || date === IMPOSSIBLE) return typed;
  const { year, month, day } = date;
  return [year, String(month).padStart(2, '0'), String(day).padStart(2, '0')].join('-');
}

/** A stored answer as people of that language write it. */
export function localAnswer(kind: TypedKind, stored: string, locale: string): string {
  if (kind === 'number') return stored.replace('.', (0.5).toLocaleString(locale).charAt(1));
  const date = kind === 'date' && readStoredDate(stored);
  return date
    ? date.toLocaleDateString(locale, { day: '2-digit', month: '2-digit', year: 'numeric', timeZone: 'UTC' })
    : stored;
}

/** Where the data has no date yet, the rendering engine gives that of the template in words. */
function readStoredDate(stored: string): Date | undefined {
  const [, year, month, day] = /^(\d{4})-?(\d\d)-?(\d\d)$/.exec(stored) ?? [];
  const isInWords = /^\w{3} \w{3} \d\d \d{4} .*GMT/.test(stored);
  return year || isInWords ? new Date(year ? `${year}-${month}-${day}` : stored) : undefined;
}
