// Loaded once there is such a text, which is rare.
import type { BuildResult } from '../../../core/build/build';
import type { Pages } from '../../../core/document/pageList';
import { pageSpans } from '../../../core/document/pageSpans';
import { t } from '../../i18n';
import type { AppWindow } from '../../window/appWindow';
import { documentState } from '../document/document';
import { type TextOver, textsOver, writtenOver } from './textsOver';

/** `pages` are those that were written. */
export function noteTextsOver(app: Pick<AppWindow, 'get' | 'set'>, pages: Pages, found: BuildResult['textsOver']) {
  const { edition, pages: all } = app.get(documentState);
  const texts = found.flatMap(({ pageId, id }) => {
    const page = pages.find(page => page.id === pageId);
    const edit = page?.textEdits.find(edit => edit.id === id);
    // Counted in the document as it is now, not in the written pages. A page that has since left
    // it gives -1 + 1 = 0, which is falsy, so its text is dropped below.
    const number = all.findIndex(page => page.id === pageId) + 1;
    return page && edit && number ? { pageId, number, sourceId: page.sourceId, edit } : [];
  });
  if (!texts.length) return;
  // Read before the set below, since textsOver derives from writtenOver. Edits are compared as
  // objects: one that was replaced since counts as new.
  const known = app.get(textsOver).map(({ edit }) => edit);
  const isNew = texts.some(({ edit }) => !known.includes(edit));
  // With nothing new, toldAt is left out and keeps its earlier time, so staysToTell goes by the
  // earlier telling.
  app.set(writtenOver, { texts, edition, ...(isNew && { toldAt: Date.now() }) });
}

export function aboutTextsOver(texts: readonly TextOver[]) {
  // Two texts on page 3 and one on page 5 give [3, 5], so the count is 2.
  const numbers = [...new Set(texts.map(({ number }) => number))];
  return t(
    '{count|Page|Pages} {pages} : un texte modifié en recouvre un autre, et s’enregistre, s’envoie et s’imprime ainsi.',
    { count: numbers.length, pages: pageSpans(numbers) },
  );
}

/** They are told of again only once they have changed. */
export const acceptTextsOver = (app: AppWindow) =>
  app.set(writtenOver, {
    accepted: new Set([...app.get(writtenOver).accepted, ...app.get(textsOver).map(({ edit }) => edit)]),
  });
