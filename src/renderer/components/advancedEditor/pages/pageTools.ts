import type { EditorTools } from '../tools';

/** What adds pages, and sets their paper, headers and footers. */
export const pageTools: EditorTools = {};
