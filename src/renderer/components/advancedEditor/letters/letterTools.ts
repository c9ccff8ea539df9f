import type { EditorTools } from '../tools';

/** What looks and moves letters. */
export const letterTools: EditorTools = {};
