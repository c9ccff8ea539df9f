import type { Platform } from '../../platform/platform';
import type { AppWindow } from '../../window/appWindow';
import { defineSlice } from '../../window/slices';
import { onStored, readStored, writeStored } from '../storage/storage';
import { loadCommentPrefs } from './commentPrefs';

const NAME = 'quorvin-pdf.auteur';

/** Who signs new comments. */
export const authorState = defineSlice({ author: '' });

/** The stored name, or the account's where none is stored or the user prefers that. */
export async function readAuthor({ userName }: Pick<Platform, 'userName'>): Promise<string> {
  const stored = readStored(NAME);
  if (stored !== undefined && !loadCommentPrefs().systemAuthor) return stored;
  return (await userName().catch(() => '')) || (stored ?? '');
}

/** The account's name never replaces a typed one. */
export async function loadAuthor(app: AppWindow) {
  app.set(authorState, { author: readStored(NAME) ?? '' });
  const author = await readAuthor(app.platform);
  if (author && (loadCommentPrefs().systemAuthor || !app.get(authorState).author)) app.set(authorState, { author });
}

/** A name typed in another tab counts here too: also in the tab that waits for the next document. */
export const followAuthor = (app: AppWindow) =>
  onStored(NAME, async () => app.set(authorState, { author: await readAuthor(app.platform) }));

export function saveAuthor(app: AppWindow, name: string) {
  const author = name.trim();
  writeStored(NAME, author);
  app.set(authorState, { author });
}
