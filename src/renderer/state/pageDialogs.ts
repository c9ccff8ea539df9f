import { defineSlice } from '../window/slices';

type PageDialog = 'extract' | 'rotatePages' | 'pageRange' | 'movePages' | 'numberAll' | 'numberSelection';

/** The dialogs that act on pages by their numbers. One is open at a time. */
export const pageDialogs = defineSlice({ open: null as PageDialog | null });
