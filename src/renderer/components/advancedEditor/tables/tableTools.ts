import type { EditorTools } from '../tools';

/** What changes the selected table. */
export const tableTools: EditorTools = {};
