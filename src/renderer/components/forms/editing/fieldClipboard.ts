import type { FormField } from '../../../../core/forms/fields/formField';
import type { Sheet } from '../../../../core/placed/placeOnSheet';
import { defineSlice } from '../../../window/slices';

export interface CopiedFields {
  /** In the order in which they were chosen. */
  fields: readonly FormField[];
  /** The page that they come from. */
  from: Sheet;
}

/** It stays when another document is opened. */
export const fieldClipboard = defineSlice({ copied: null as CopiedFields | null });
