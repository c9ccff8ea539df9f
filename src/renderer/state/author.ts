import { isRecord } from '../../shared/json';
import type { AppWindow } from '../window/appWindow';
import { defineSlice } from '../window/slices';
import { readStored, readStoredJson } from './storage';

const NAME = 'quorvin-pdf.auteur';
const COMMENT_OPTIONS = 'ostrel.commentaires.options';

/** Who signs new comments. */
export const authorState = defineSlice({ author: '' });

/** The stored name, or the account's where none is stored or the user prefers that. It never replaces a typed one. */
export async function loadAuthor(app: AppWindow) {
  const [stored, options] = [readStored(NAME), readStoredJson(COMMENT_OPTIONS)];
  const prefersAccount = isRecord(options) && options.systemAuthor === true;
  app.set(authorState, { author: stored ?? '' });
  if (stored !== undefined && !prefersAccount) return;
  const author = await app.platform.userName().catch(() => '');
  if (author && (prefersAccount || !app.get(authorState).author)) app.set(authorState, { author });
}
