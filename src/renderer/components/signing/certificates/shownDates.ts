import { locale } from '../../../i18n';

const day = new Intl.DateTimeFormat(locale);
const moment = new Intl.DateTimeFormat(locale, { dateStyle: 'long', timeStyle: 'short' });

const shown = (format: Intl.DateTimeFormat) => (date: string) => {
  const time = Date.parse(date);
  return Number.isNaN(time) ? '?' : format.format(time);
};

/** From dates in ISO 8601; "?" for what is none. */
export const shownDay = shown(day);
export const shownMoment = shown(moment);
