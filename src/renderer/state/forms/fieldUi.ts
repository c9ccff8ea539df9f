// Apart from what changes fields, which no start should have to load.
import type { FormField } from '../../../core/forms/fields/formField';
import { defineSlice } from '../../window/slices';

export const fieldEditing = defineSlice({
  /** The field whose properties are open. A new one joins its page when they are applied. */
  dialog: null as { pageId: string; field: FormField; isNew?: true } | null,
  /**
   * The tab order is being told by clicks: for each order of a page that came of one, the ids of those clicked so far. So
   * an undo takes back a click.
   */
  picked: null as ReadonlyMap<readonly string[], readonly string[]> | null,
});
