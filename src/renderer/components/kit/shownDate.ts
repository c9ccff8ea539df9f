import { locale } from '../../i18n';

const format = new Intl.DateTimeFormat(locale, { dateStyle: 'short', timeStyle: 'short' });

/** Nothing for a date that the file does not give, or that is none. */
export function shownDate(date: string | undefined) {
  const time = Date.parse(date ?? '');
  return Number.isNaN(time) ? undefined : format.format(time);
}
