import { plain } from '../../../shared/withoutAccents';
import { coreLocale, LOCALES } from '../../i18n';

type Unit = 'month' | 'weekday';

/** The language whose names every reader's functions know: "Sep", where British English has "Sept". */
export const ENGLISH = 'en-US';
/** The language of the names that we write. */
export const ownLocale = () => (coreLocale().startsWith('en') ? ENGLISH : coreLocale());

const lists = new Map<string, readonly string[]>();

/** From January or Sunday on. */
export function dateNames(locale: string, unit: Unit, length: 'long' | 'short'): readonly string[] {
  const key = `${locale} ${unit} ${length}`;
  let names = lists.get(key);
  if (!names) {
    const format = new Intl.DateTimeFormat(locale, { [unit]: length, timeZone: 'UTC' });
    // The first of January 2023 was a Sunday.
    const days = Array.from({ length: unit === 'month' ? 12 : 7 }, (_, at) =>
      unit === 'month' ? Date.UTC(2023, at) : Date.UTC(2023, 0, at + 1),
    );
    names = days.map(day => format.format(day));
    lists.set(key, names);
  }
  return names;
}

const LANGUAGES = [ENGLISH, ...Object.values(LOCALES)];

/** From 0, for a month in any of our languages, or for its first letters: "févr". */
export function indexOfName(word: string, unit: Unit): number | undefined {
  const start = plain(word);
  if (start.length < 3) return undefined;
  const found = LANGUAGES.flatMap(locale =>
    dateNames(locale, unit, 'long').flatMap((name, at) => (plain(name).startsWith(start) ? at : [])),
  );
  return new Set(found).size === 1 ? found[0] : undefined;
}
