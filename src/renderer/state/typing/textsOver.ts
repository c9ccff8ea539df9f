// Corrected texts that lie over others in what was last written: a save, a signed file, a mail or a print tells of them.
import type { BuildResult } from '../../../core/build/build';
import type { Pages } from '../../../core/document/pageList';
import { pageSpans } from '../../../core/document/pageSpans';
import type { TextEdit } from '../../../core/text/edits/textEdit';
import { t } from '../../i18n';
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

const written = defineSlice({
  texts: [] as readonly TextOver[],
  edition: 0,
  /** When the user was told of the last new one; 0 once he is known to have seen it. */
  toldAt: 0,
  /** Those that the user leaves as they are. */
  accepted: new Set() as ReadonlySet<TextEdit>,
});

/** As long as nobody has changed them. */
export const textsOver = derive(
  ({ get }) => [get(written), get(documentState).pages, get(documentState).edition],
  ({ texts, edition, accepted }, pages, present) =>
    texts.filter(({ pageId, sourceId, edit }) => {
      const page = pages.find(({ id }) => id === pageId);
      const stands = page?.sourceId !== sourceId || page.textEdits.includes(edit);
      return edition === present && !accepted.has(edit) && stands;
    }),
);

/** `pages` are those that were written. */
export function noteTextsOver(app: Pick<AppWindow, 'get' | 'set'>, pages: Pages, found: BuildResult['textsOver']) {
  const { edition, pages: all } = app.get(documentState);
  const texts = found.flatMap(({ pageId, id }) => {
    const page = pages.find(page => page.id === pageId);
    const edit = page?.textEdits.find(edit => edit.id === id);
    const number = all.findIndex(page => page.id === pageId) + 1;
    return page && edit && number ? { pageId, number, sourceId: page.sourceId, edit } : [];
  });
  if (!texts.length) return;
  const known = app.get(textsOver).map(({ edit }) => edit);
  const isNew = texts.some(({ edit }) => !known.includes(edit));
  app.set(written, { texts, edition, ...(isNew && { toldAt: Date.now() }) });
}

export function aboutTextsOver(texts: readonly TextOver[]) {
  const numbers = [...new Set(texts.map(({ number }) => number))];
  return t(
    '{count|Page|Pages} {pages} : un texte modifié en recouvre un autre, et s’enregistre, s’envoie et s’imprime ainsi.',
    { count: numbers.length, pages: pageSpans(numbers) },
  );
}

/** They are told of again only once they have changed. */
export const acceptTextsOver = (app: AppWindow) =>
  app.set(written, {
    accepted: new Set([...app.get(written).accepted, ...app.get(textsOver).map(({ edit }) => edit)]),
  });

/** Whoever closes the document sooner can't have read of them. */
const READ_MS = 2000;

/**
 * Whether the document stays open, though nothing would be lost: the user was told of such a text only after he began to
 * close it, or right before. He can close it then.
 */
export function staysToTell(app: AppWindow, closingSince: number) {
  const isUnread = app.get(textsOver).length > 0 && app.get(written).toldAt > closingSince - READ_MS;
  if (isUnread) app.set(written, { toldAt: 0 });
  return isUnread;
}
