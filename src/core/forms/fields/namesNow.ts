// Sums, actions and locks name other fields, and follow when these are called something else.
import { changePages, type Pages } from '../../document/pageList';
import type { FormAction } from '../actions/formAction';
import type { ScriptStep } from '../calculation/authorScript';
import type { FieldCalculation } from '../calculation/fieldCalculation';
import { type NameNow, renameInFormula } from '../calculation/formula';
import type { FieldFeatures } from './formField';

/** Of the fields that are called something else as a whole, by the names in their files. `fields` are those that are still there. */
export function namesNow(
  changed: Iterable<readonly [was: string, name: string]>,
  fields: ReadonlyMap<string, unknown>,
): NameNow {
  const names = new Map<string, string | undefined>();
  for (const [was, name] of changed)
    if (!fields.has(was)) names.set(was, names.has(was) && names.get(was) !== name ? undefined : name);
  return name => names.get(name);
}

const renamed = (names: readonly string[], nameNow: NameNow) => names.map(name => nameNow(name) ?? name);

export function sumWithNames<Calculation extends FieldCalculation>(sum: Calculation, nameNow: NameNow): Calculation {
  if (sum.kind === 'formula') return { ...sum, expression: renameInFormula(sum.expression, nameNow) };
  if (sum.kind === 'script') return { ...sum, steps: stepsWithNames(sum.steps, nameNow) };
  return { ...sum, fields: renamed(sum.fields, nameNow) };
}

const stepsWithNames = (steps: readonly ScriptStep[], nameNow: NameNow): ScriptStep[] =>
  JSON.parse(JSON.stringify(steps), (key, value) => {
    if (key === 'field') return nameNow(value) ?? value;
    return key === 'fields' ? renamed(value, nameNow) : value;
  });

const actionWithNames = (action: FormAction, nameNow: NameNow): FormAction =>
  'fields' in action ? { ...action, fields: renamed(action.fields, nameNow) } : action;

/** The same one where it names none of them. */
export function withNamesNow<Field extends Partial<FieldFeatures>>(field: Field, nameNow: NameNow): Field {
  const { calculation, action, actions, lock } = field;
  if (!calculation && !action && !actions && !lock) return field;
  const now: Field = {
    ...field,
    ...(calculation && { calculation: sumWithNames(calculation, nameNow) }),
    ...(action && { action: actionWithNames(action, nameNow) }),
    ...(actions && { actions: actions.map(one => ({ ...one, action: actionWithNames(one.action, nameNow) })) }),
    ...(lock && { lock: { ...lock, fields: renamed(lock.fields, nameNow) } }),
  };
  return JSON.stringify(now) === JSON.stringify(field) ? field : now;
}

export const pagesWithNames = (pages: Pages, names: ReadonlyMap<string, string | undefined>): Pages =>
  names.size
    ? changePages(pages, ({ fields }) => {
        const now = fields.map(field => withNamesNow(field, name => names.get(name)));
        return now.some((field, at) => field !== fields[at]) && { fields: now };
      })
    : pages;
