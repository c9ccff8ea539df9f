import { locale } from '../../i18n';

const DAY = new Intl.DateTimeFormat(locale);
const withTime = (dateStyle: 'short' | 'medium' | 'long') =>
  new Intl.DateTimeFormat(locale, { dateStyle, timeStyle: 'short' });
const FORMATS = { day: DAY, short: withTime('short'), medium: withTime('medium'), long: withTime('long') };

/** With its time, but for "day". Nothing for a date that is absent, or that is none. */
export function shownDate(date: Date | string | number | undefined, length: keyof typeof FORMATS = 'short') {
  const time = new Date(date ?? Number.NaN).getTime();
  return Number.isNaN(time) ? undefined : FORMATS[length].format(time);
}
