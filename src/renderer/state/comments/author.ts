import type { AppWindow } from '../../window/appWindow';
import { defineSlice } from '../../window/slices';
import { readStored, writeStored } from '../storage/storage';
import { loadCommentPrefs } from './commentPrefs';

const NAME = 'quorvin-pdf.auteur';

/** Who signs new comments. */
export const authorState = defineSlice({ author: '' });

/** The stored name, or the account's where none is stored or the user prefers that. It never replaces a typed one. */
export async function loadAuthor(app: AppWindow) {
  const stored = readStored(NAME);
  const prefersAccount = loadCommentPrefs().systemAuthor;
  app.set(authorState, { author: stored ?? '' });
  if (stored !== undefined && !prefersAccount) return;
  const author = await app.platform.userName().catch(() => '');
  if (author && (prefersAccount || !app.get(authorState).author)) app.set(authorState, { author });
}

export function saveAuthor(app: AppWindow, name: string) {
  const author = name.trim();
  writeStored(NAME, author);
  app.set(authorState, { author });
}
