import type { EditorTools } from '../tools';

/** What puts objects, links and symbols on a page. */
export const objectTools: EditorTools = {};
