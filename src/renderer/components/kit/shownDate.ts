import { locale } from '../../i18n';

const withTime = (dateStyle: 'short' | 'medium' | 'long') => ({ dateStyle, timeStyle: 'short' }) as const;
const STYLES = { day: undefined, short: withTime('short'), medium: withTime('medium'), long: withTime('long') };
type Length = keyof typeof STYLES;

/** Made at first use: the very first takes the browser longer than all other scripts of a start together. */
const formats = new Map<Length, Intl.DateTimeFormat>();

/** With its time, but for "day". Nothing for a date that is absent, or that is none. */
export function shownDate(date: Date | string | number | undefined, length: Length = 'short') {
  const time = new Date(date ?? Number.NaN).getTime();
  if (Number.isNaN(time)) return undefined;
  const format = formats.get(length) ?? new Intl.DateTimeFormat(locale, STYLES[length]);
  formats.set(length, format);
  return format.format(time);
}
