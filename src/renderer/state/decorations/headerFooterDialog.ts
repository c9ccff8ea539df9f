import { defineSlice } from '../../window/slices';

/** What the open dialog does: "edit" and "update" differ in its title, "bates" proposes a Bates number. */
export type HeaderFooterMode = 'edit' | 'add' | 'update' | 'bates';

export const headerFooterDialog = defineSlice({ mode: null as HeaderFooterMode | null });
