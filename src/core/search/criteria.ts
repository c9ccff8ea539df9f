// Conditions on the properties of a document, such as "created before that day".
import { plain } from '../../shared/withoutAccents';
import { french } from '../i18n';
import type { PropertyCriterion, PropertyField, StoredProps } from './fileHits';

export { dateAsWritten as pdfDate } from '../pdf/dates';

export const PROPERTY_FIELDS: readonly (readonly [field: PropertyField, label: string])[] = [
  ['title', french('Titre')],
  ['author', french('Auteur')],
  ['subject', french('Sujet')],
  ['keywords', french('Mots-clés')],
  ['creator', french('Application')],
  ['producer', french('Producteur PDF')],
  ['created', french('Date de création')],
  ['modified', french('Date de modification')],
  ['custom', french('Propriété personnalisée')],
];

export const isDateField = (field: PropertyField): field is 'created' | 'modified' =>
  field === 'created' || field === 'modified';

/** The criteria that ask for something. */
export const filledCriteria = (criteria: readonly PropertyCriterion[]) => criteria.filter(({ value }) => value.trim());

export const matchesCriteria = (props: StoredProps, criteria: readonly PropertyCriterion[]) =>
  criteria.every(criterion => {
    const { field } = criterion;
    return isDateField(field)
      ? holdsForDay(props[field], criterion)
      : holdsForText(textsOf(props, criterion), criterion);
  });

/** Days count as they are written in the file: see `dateAsWritten`. */
function holdsForDay(stored: string | undefined, { op, value }: PropertyCriterion) {
  const [, year, month, day] = /^(\d{4})-(\d\d)-(\d\d)$/.exec(value) ?? [];
  if (!year) return true;
  // What an index says may be anything.
  const date = new Date(stored ?? '');
  if (Number.isNaN(date.getTime())) return false;
  const difference = dayNumber(date) - dayNumber(new Date(Number(year), Number(month) - 1, Number(day)));
  if (op === 'before') return difference < 0;
  if (op === 'after') return difference > 0;
  return op !== 'equals' || difference === 0;
}

const dayNumber = (date: Date) => Date.UTC(date.getFullYear(), date.getMonth(), date.getDate());

/** Many programs leave the spaces out of such names. */
const withoutSpaces = (name: string) => plain(name).replace(/\s/g, '');

function textsOf(props: StoredProps, { field, name = '' }: PropertyCriterion): readonly string[] {
  if (field !== 'custom') return [String(props[field as 'title'] ?? '')];
  const wanted = withoutSpaces(name);
  return Object.entries(props.custom ?? {}).flatMap(([key, text]) =>
    !wanted || withoutSpaces(key) === wanted ? [String(text)] : [],
  );
}

function holdsForText(texts: readonly string[], { op, value }: PropertyCriterion) {
  const wanted = plain(value.trim());
  if (!wanted) return true;
  const matches = (text: string) => (op === 'equals' ? plain(text).trim() === wanted : plain(text).includes(wanted));
  return texts.some(matches) !== (op === 'notContains');
}
