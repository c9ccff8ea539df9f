import { compact } from '../../../shared/compact';
import { type FormAction, withFullAddress } from '../actions/formAction';
import type { KeptParts } from './fieldDetails';
import type { FieldFeatures, FormField } from './formField';

/** What the user has made of a field's properties; undefined stands for nothing. */
export type PropertyChanges = { readonly [Key in keyof FieldFeatures]?: FieldFeatures[Key] | undefined };

const isNothing = (value: unknown) =>
  value === undefined || value === null || value === false || value === '' || (Array.isArray(value) && !value.length);

const complete = (action: FormAction) => withFullAddress(action) ?? action;

function tidied({ name, tooltip, maxLength, action, actions }: PropertyChanges): PropertyChanges {
  return compact({
    name: name?.trim(),
    tooltip: tooltip?.trim(),
    maxLength: maxLength && Math.max(Math.round(maxLength), 0),
    action: action && complete(action),
    actions: actions?.map(one => ({ ...one, action: complete(one.action) })),
  });
}

/** Gives back the very same field where nothing has changed. */
export function withProperties(field: FormField, changes: PropertyChanges, kept: KeptParts = {}): FormField {
  const inFile = new Set([...Object.keys(field.read ?? {}), ...Object.keys(kept)]);
  const said = Object.entries({ ...changes, ...tidied(changes) }).map(([key, value]) => {
    if (!isNothing(value)) return [key, value];
    // Null takes away what the file has.
    return [key, value === null && inFile.has(key) ? null : undefined];
  });
  const changed: FormField = compact({ ...field, ...Object.fromEntries(said) });
  if (!changed.maxLength) delete changed.comb;
  // A copy that gets another name has an answer of its own.
  if (changed.name !== field.name) delete changed.sameAs;
  return JSON.stringify(changed) === JSON.stringify(field) ? field : changed;
}
