// Corrected texts that lie over others in what was last written: a save, a signed file, a mail or a print tells of them.
import type { TextEdit } from '../../../core/text/edits/textEdit';
import type { AppWindow } from '../../window/appWindow';
import { defineSlice, derive } from '../../window/slices';
import { documentState } from '../document/document';

export interface TextOver {
  pageId: string;
  /** From 1. */
  number: number;
  /** The page's file: once the document goes on with what was written, the text belongs to that one. */
  sourceId: string;
  edit: TextEdit;
}

export const writtenOver = defineSlice({
  texts: [] as readonly TextOver[],
  edition: 0,
  /** When the user was told of the last new one; 0 once he is known to have seen it. */
  toldAt: 0,
  /** Those that the user leaves as they are. */
  accepted: new Set() as ReadonlySet<TextEdit>,
});

/** As long as nobody has changed them. */
export const textsOver = derive(
  ({ get }) => [get(writtenOver), get(documentState).pages, get(documentState).edition],
  ({ texts, edition, accepted }, pages, present) =>
    texts.filter(({ pageId, sourceId, edit }) => {
      const page = pages.find(({ id }) => id === pageId);
      const stands = page?.sourceId !== sourceId || page.textEdits.includes(edit);
      return edition === present && !accepted.has(edit) && stands;
    }),
);

/** Whoever closes the document sooner can't have read of them. */
const READ_MS = 2000;

/**
 * Whether the document stays open, though nothing would be lost: the user was told of such a text only after he began to
 * close it, or right before. He can close it then.
 */
export function staysToTell(app: AppWindow, closingSince: number) {
  const isUnread = app.get(textsOver).length > 0 && app.get(writtenOver).toldAt > closingSince - READ_MS;
  if (isUnread) app.set(writtenOver, { toldAt: 0 });
  return isUnread;
}
