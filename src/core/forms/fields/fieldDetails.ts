import { compact } from '../../../shared/compact';
import { changedFeatures } from './changedFeatures';
import { DETAILED_FEATURES } from './commonFeatures';
import type { FieldFeatures, FieldTrigger, FormField } from './formField';

/** What the file has there says more than a record can. It stays, unless the user chooses something else. */
export interface KeptParts {
  font?: true;
  checkStyle?: true;
  inputFormat?: true;
  calculation?: true;
  triggers?: readonly FieldTrigger[];
}

export interface FieldDetails {
  features: Partial<FieldFeatures>;
  kept: KeptParts;
}

/** The file says this too of it. What the user has changed stays, here or at another place of the field. */
export function withDetails(
  field: FormField,
  { features }: FieldDetails,
  others: readonly FormField[] = [],
): FormField {
  const changed = changedFeatures(field);
  const own = Object.entries(features).filter(([key]) => !changed.has(key as keyof FieldFeatures));
  const beside = others.find(
    ({ name, kind, read, deleted }) => read && !deleted && name === field.name && kind === field.kind,
  );
  const elsewhere = beside && changedFeatures(beside);
  const common = DETAILED_FEATURES.flatMap(key => (elsewhere?.has(key) ? [[key, beside?.[key]]] : []));
  return compact({
    ...field,
    ...Object.fromEntries([...own, ...common]),
    read: { ...field.read, ...features } as FieldFeatures,
  });
}
