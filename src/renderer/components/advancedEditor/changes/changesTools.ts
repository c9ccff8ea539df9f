import type { EditorTools } from '../tools';

/** What follows changes, and replaces texts. */
export const changesTools: EditorTools = {};
