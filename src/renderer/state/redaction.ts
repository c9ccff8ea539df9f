// The redaction zones of the pages as the user marks them, and what is noted once content has been removed.
import type { Rect } from '../../core/document/geometry';
import type { PageRef } from '../../core/document/pageRef';
import type { RedactionTarget } from '../../core/redaction/redactionPlan';
import { addRedactions, removeRedaction, replaceRedactions } from '../../core/redaction/zones';
import { t } from '../i18n';
import { selectionZones } from '../pdf/pageEditing';
import type { AppWindow } from '../window/appWindow';
import { defineSlice, derive } from '../window/slices';
import { authorState } from './author';
import { documentState, followNotice, sourceLookup } from './document';
import { authorRights } from './protection';
import { selection, selectOnPage } from './selection';
import { setStatus } from './status';

const NOTHING_REMOVED = {
  /** Content was removed from the document, and it has not been cleaned since: other things in it may tell of that. */
  redactedUncleaned: false,
  /** The file on disk, or the one that is open, still holds it: only a save that writes all anew may follow. */
  needsWholeSave: false,
};

export const redactionNote = defineSlice({
  ...NOTHING_REMOVED,
  /** One more each time: what the program keeps of the document from before must go. */
  removals: 0,
});

export const noteRemoval = (app: AppWindow, { needsWholeSave }: { needsWholeSave: boolean }) =>
  app.set(redactionNote, {
    redactedUncleaned: true,
    needsWholeSave,
    removals: app.get(redactionNote).removals + 1,
  });

/** For another document. */
export const forgetRemovals = (app: AppWindow) => app.set(redactionNote, NOTHING_REMOVED);

/** What removes content at once. Its feature brings it. */
export const applying = defineSlice({ apply: null as ((app: AppWindow, target?: RedactionTarget) => unknown) | null });

/** Why nothing can be redacted here; null where something can. */
export const redactionRefusal = derive(
  ({ get }) => [get(documentState).following, get(authorRights).modificationDenied],
  (following, denied) => {
    if (following) return followNotice;
    return denied ? t('L’auteur de ce document interdit de le modifier : rien ne peut y être caviardé.') : null;
  },
);

/** Says why, when that is refused. */
export function mayRedact(app: AppWindow): boolean {
  const refusal = app.get(redactionRefusal);
  if (refusal) setStatus(app, refusal);
  return !refusal;
}

/** One step of undo. */
function markZones(app: AppWindow, pageId: string, rects: readonly Rect[]) {
  const note = { author: app.get(authorState).author, created: new Date().toISOString() };
  app.doc.update(pages => addRedactions(pages, pageId, rects, '', note));
}

/** The zone is selected. */
export function markZone(app: AppWindow, pageId: string, rect: Rect) {
  if (!mayRedact(app)) return;
  markZones(app, pageId, [rect]);
  const page = app.get(documentState).pages.find(({ id }) => id === pageId);
  const redactionIndex = page?.redactions.indexOf(rect) ?? -1;
  if (redactionIndex >= 0) selectOnPage(app, 'content', { pageId, redactionIndex });
}

/** The lines are where the screen shows the text. The letters of the page lie elsewhere by a little, and are found next. */
export async function markText(app: AppWindow, page: PageRef, lines: readonly Rect[]) {
  if (!lines.length || !mayRedact(app)) return;
  markZones(app, page.id, lines);
  const { length } = lines;
  setStatus(
    app,
    t('{length} zone(s) à caviarder sur le texte sélectionné : le texte sera retiré à l’enregistrement.', { length }),
  );
  // Of a page whose text was edited, the file has other letters.
  const source = page.textEdits.length ? undefined : app.get(sourceLookup)(page.sourceId);
  // What was selected stays marked, whatever happens.
  const rects = source && (await selectionZones(source, page.pageIndex, lines).catch(() => undefined));
  if (rects?.length) app.doc.correct(pages => replaceRedactions(pages, page.id, lines, rects));
}

export function unmarkZone(app: AppWindow, pageId: string, index: number) {
  if (!mayRedact(app)) return;
  app.doc.update(pages => removeRedaction(pages, pageId, index));
  // Its place in the list is another zone's by now.
  app.set(selection, { content: null });
}
