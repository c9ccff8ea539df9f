import { changedFeatures } from './changedFeatures';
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

/** The file says this too of it. What the user has changed stays. */
export function withDetails(field: FormField, { features }: FieldDetails): FormField {
  const changed = changedFeatures(field);
  const own = Object.fromEntries(Object.entries(features).filter(([key]) => !changed.has(key as keyof FieldFeatures)));
  return { ...field, ...own, read: { ...field.read, ...features } as FieldFeatures };
}
