/*
 * Formats dates with one shared formatter, in the interface language.
 */
import { locale } from '../../i18n';

const format = new Intl.DateTimeFormat(locale, { dateStyle: 'medium', timeStyle: 'short' });

/** Empty for what is no date. */
export function shownDate(value: Date | string | number | undefined) {
  // An undefined value becomes NaN, hence an invalid date.
  const date = new Date(value ?? Number.NaN);
  return Number.isNaN(date.getTime()) ? '' : format.format(date);
}
