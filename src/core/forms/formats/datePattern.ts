// The patterns of the date and time functions: "dd/mm/yyyy HH:MM".
import { t } from '../../i18n';
import { dateNames, ENGLISH, ownLocale } from './dateNames';

export const DATE_PATTERNS = [
  'dd/mm/yyyy',
  'dd/mm/yy',
  'd mmmm yyyy',
  'mm/yyyy',
  'mmmm yyyy',
  'yyyy',
  'dd.mm.yyyy',
  'dd-mm-yyyy',
  'yyyy-mm-dd',
  'mm/dd/yyyy',
  'dd/mm/yyyy HH:MM',
] as const;
export const TIME_PATTERNS = ['HH:MM', 'HH:MM:ss', 'h:MM tt', 'h:MM:ss tt'] as const;

/** The patterns behind the numbers of `AFDate_Format` and `AFTime_Format`. */
export const NUMBERED_PATTERNS = {
  date: [
    ...['m/d', 'm/d/yy', 'mm/dd/yy', 'mm/yy', 'd-mmm', 'd-mmm-yy', 'dd-mmm-yy', 'yy-mm-dd', 'mmm-yy', 'mmmm-yy'],
    ...['mmm d, yyyy', 'mmmm d, yyyy', 'm/d/yy h:MM tt', 'm/d/yy HH:MM'],
  ],
  time: ['HH:MM', 'h:MM tt', 'HH:MM:ss', 'h:MM:ss tt'],
} as const;

export interface Moment {
  year: number;
  /** From 1. */
  month: number;
  day: number;
  hour: number;
  minute: number;
  second: number;
}

const PIECES = /m{1,4}|d{1,4}|yyyy|yy|HH?|hh?|MM?|ss?|tt?|\\.|./gs;

export const piecesOf = (pattern: string): readonly string[] => pattern.match(PIECES) ?? [];

const padded = (value: number, piece: string) => String(value).padStart(piece.length, '0');

export function formatDate(pattern: string, moment: Moment, locale = ownLocale()): string {
  const { year, month, day, hour, minute, second } = moment;
  const name = (unit: 'month' | 'weekday', piece: string, at: number) =>
    dateNames(locale, unit, piece.length === 4 ? 'long' : 'short')[at];
  const write = (piece: string) => {
    switch (piece) {
      case 'mmmm':
      case 'mmm':
        return name('month', piece, month - 1);
      case 'dddd':
      case 'ddd':
        return name('weekday', piece, new Date(Date.UTC(year, month - 1, day)).getUTCDay());
      case 'mm':
      case 'm':
        return padded(month, piece);
      case 'dd':
      case 'd':
        return padded(day, piece);
      case 'yyyy':
        return padded(year, piece);
      case 'yy':
        return padded(year % 100, piece);
      case 'HH':
      case 'H':
        return padded(hour, piece);
      case 'hh':
      case 'h':
        return padded(((hour + 11) % 12) + 1, piece);
      case 'MM':
      case 'M':
        return padded(minute, piece);
      case 'ss':
      case 's':
        return padded(second, piece);
      case 'tt':
        return hour < 12 ? 'am' : 'pm';
      case 't':
        return hour < 12 ? 'a' : 'p';
      default:
        return piece.length > 1 ? piece.slice(1) : piece;
    }
  };
  return piecesOf(pattern).map(write).join('');
}

/**
 * A date or time as it is kept, for which other readers show the same. They know English names only, and otherwise take
 * its numbers in the order of the pattern: "01/02/2024" for "1 février 2024".
 */
export function keptDate(pattern: string, moment: Moment, maxLen = 0): string {
  const kept = formatDate(numericPattern(pattern), moment, ENGLISH);
  // Readers take two digits for a year between these.
  const mayShorten = moment.year >= 1950 && moment.year < 2050 && pattern.includes('yyyy');
  return maxLen && kept.length > maxLen && mayShorten ? keptDate(pattern.replace('yyyy', 'yy'), moment) : kept;
}

function numericPattern(pattern: string) {
  // Beside weekdays and halves of the day readers mistake one number for another.
  if (!pattern.includes('mmm') || /ddd|h/.test(pattern)) return pattern;
  const isTime = (piece = '') => /^[HMs]/.test(piece);
  const pieces = piecesOf(pattern).filter(piece => /^[dmyHMs]/.test(piece));
  const numbers = pieces.map((piece, at) => {
    const sign = isTime(piece) ? (isTime(pieces[at - 1]) ? ':' : ' ') : '/';
    return (at ? sign : '') + (piece.startsWith('y') ? piece : piece.charAt(0).repeat(2));
  });
  return numbers.join('');
}

/** The pattern as users write it: "jj/mm/aaaa". */
export function patternLabel(pattern: string): string {
  const [day = '', month = '', year = ''] = t('j,m,a').split(',');
  const letters: Readonly<Record<string, string>> = { d: day, m: month, y: year, H: 'h', M: 'm' };
  const write = (piece: string) => {
    if (piece.startsWith('\\')) return piece.slice(1);
    if (piece.startsWith('t')) return 'am/pm';
    return piece.replace(/[dmyHM]/g, letter => letters[letter] ?? letter);
  };
  return piecesOf(pattern).map(write).join('');
}
