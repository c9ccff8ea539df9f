// The redaction zones of the pages as the user marks them, and what is noted once content has been removed.

import type { PageRef } from '../../../core/document/pageRef';
import type { Rect } from '../../../core/geometry/geometry';
import type { RedactionTarget } from '../../../core/redaction/redactionPlan';
import { addRedactions, removeRedaction, replaceRedactions } from '../../../core/redaction/zones';
import type { FileVersion } from '../../../core/saving/fileVersion';
import { t } from '../../i18n';
import { selectionZones } from '../../pdf/editing/pageEditing';
import type { AppWindow } from '../../window/appWindow';
import { defineSlice, derive, watch } from '../../window/slices';
import { authorState } from '../comments/author';
import { documentState, followNotice, pageCounts, sourceLookup } from '../document/document';
import { authorRights } from '../document/protection';
import { setStatus } from '../frame/status';
import { type ContentSelection, selection, selectOnPage } from '../selection';

interface WrittenFile {
  location: string;
  version: FileVersion;
}

const NOTHING_REMOVED = {
  /** Content was removed from the document, and it has not been cleaned since: other things in it may tell of that. */
  redactedUncleaned: false,
  /** Since then, the user has heard of that: neither a save nor the closing tells him again. */
  isTold: false,
  /** No file has been written since then: closed without its changes, the document was never redacted. */
  isOnlyHere: false,
  /** The file on disk, or the one that is open, still holds it: only a save that writes all anew may follow. */
  needsWholeSave: false,
  /** The last file that was written without the removed content. */
  redactedFile: null as WrittenFile | null,
};

export const redactionNote = defineSlice({
  ...NOTHING_REMOVED,
  /** One more each time content is removed: what the program keeps of the document from before must go. */
  removals: 0,
});

export function noteRemoval(app: AppWindow, now: { needsWholeSave: boolean; isOnlyHere?: boolean }) {
  const { redactedUncleaned, isTold, isOnlyHere, removals } = app.get(redactionNote);
  const isOthersToo = redactedUncleaned && !isTold && !isOnlyHere;
  app.set(redactionNote, {
    redactedUncleaned: true,
    isTold: false,
    isOnlyHere: !!now.isOnlyHere && !isOthersToo,
    needsWholeSave: now.needsWholeSave,
    removals: removals + 1,
  });
}

/** Once a file is written of the whole document, on which so many pages had zones. */
export function noteWritten(app: AppWindow, redactedFile: WrittenFile, redactedPages: number) {
  if (redactedPages || app.get(redactionNote).needsWholeSave)
    app.set(redactionNote, { redactedFile, isOnlyHere: false });
}

/** Whether a save of the document in its own file leaves what is redacted nowhere. Who has agreed to that once knows it. */
export const endsOriginal = derive(
  ({ get }) => [get(documentState).file, get(pageCounts).redactedPages, get(redactionNote)],
  (file, redactedPages, { needsWholeSave, redactedFile }) =>
    (redactedPages > 0 || needsWholeSave) && !!file?.location && file.location !== redactedFile?.location,
);

/** For another document. */
export const forgetRemovals = (app: AppWindow) => app.set(redactionNote, NOTHING_REMOVED);

/** What removes content at once. Its feature brings it. */
export const applying = defineSlice({ apply: null as ((app: AppWindow, target?: RedactionTarget) => unknown) | null });

/** Says why, when that is refused. */
export function mayRedact(app: AppWindow): boolean {
  const isDenied = app.get(authorRights).modificationDenied;
  if (app.get(documentState).following) setStatus(app, followNotice);
  else if (isDenied)
    setStatus(app, t('L’auteur de ce document interdit de le modifier : rien ne peut y être caviardé.'));
  else return true;
  return false;
}

export interface MarkedRects {
  page: PageRef;
  rects: readonly Rect[];
}

/** One step of undo. */
function markZones(app: AppWindow, marks: readonly MarkedRects[]) {
  const note = { author: app.get(authorState).author, created: new Date().toISOString() };
  app.doc.update(pages =>
    marks.reduce((marked, { page, rects }) => addRedactions(marked, page.id, rects, '', note), pages),
  );
}

/** The zone is selected. */
export function markZone(app: AppWindow, page: PageRef, rect: Rect) {
  if (!mayRedact(app)) return;
  markZones(app, [{ page, rects: [rect] }]);
  const present = app.get(documentState).pages.find(({ id }) => id === page.id);
  const redactionIndex = present?.redactions.indexOf(rect) ?? -1;
  if (redactionIndex >= 0) selectOnPage(app, 'content', { pageId: page.id, redactionIndex });
}

/** The rectangles are where the screen shows the text. The page's own letters lie elsewhere by a little: they follow. */
export function markText(app: AppWindow, marks: readonly MarkedRects[]) {
  const length = marks.reduce((count, { rects }) => count + rects.length, 0);
  if (!length || !mayRedact(app)) return;
  markZones(app, marks);
  setStatus(
    app,
    t('{length} zone(s) à caviarder sur le texte sélectionné : le texte sera retiré à l’enregistrement.', { length }),
  );
  for (const mark of marks) void fitToLetters(app, mark);
}

/** In points: a line of small print is as high. */
const STROKE_HEIGHT = 8;

/** A stroke along a line, as one selects text, means the words under it. */
export async function markStroke(app: AppWindow, page: PageRef, [left, bottom, right, top]: Rect) {
  if (!mayRedact(app)) return;
  const [x, y] = [(left + right) / 2, (bottom + top) / 2];
  const half = STROKE_HEIGHT / 2;
  const line: Rect =
    right - left > top - bottom ? [left, y - half, right, y + half] : [x - half, bottom, x + half, top];
  const source = app.get(sourceLookup)(page.sourceId);
  const rects = source && (await selectionZones(source, page, [line]).catch(() => undefined));
  if (rects?.length) markZones(app, [{ page, rects }]);
  else setStatus(app, t('Il n’y a pas de texte à cet endroit : tracez un cadre autour de ce qui doit disparaître.'));
}

async function fitToLetters(app: AppWindow, { page, rects }: MarkedRects) {
  const source = app.get(sourceLookup)(page.sourceId);
  // What was selected stays marked, whatever happens.
  const fitting = source && (await selectionZones(source, page, rects).catch(() => undefined));
  if (fitting?.length) app.doc.correct(pages => replaceRedactions(pages, page.id, rects, fitting));
}

export function unmarkZone(app: AppWindow, pageId: string, index: number) {
  if (!mayRedact(app)) return;
  app.doc.update(pages => removeRedaction(pages, pageId, index));
}

export interface SelectedZone {
  page: PageRef;
  index: number;
  rect: Rect;
}

export const selectedZone = derive(
  ({ get }) => [get(documentState).pages, get(selection).content],
  (pages, content): SelectedZone | null => {
    if (!content) return null;
    const page = pages.find(({ id }) => id === content.pageId);
    const rect = page?.redactions[content.redactionIndex];
    return page && rect ? { page, index: content.redactionIndex, rect } : null;
  },
);

/** A zone is selected by its place in the list, which is another's once one before it has gone or come back. */
export function followSelectedZone(app: AppWindow) {
  let before: { zone: SelectedZone | null; content: ContentSelection | null } = { zone: null, content: null };
  return watch(
    app,
    selectedZone,
    zone => zone,
    zone => {
      const { content } = app.get(selection);
      const was = before;
      before = { zone, content };
      if (!was.zone || was.content !== content || zone?.rect === was.zone.rect) return;
      const { page, rect } = was.zone;
      const present = app.get(documentState).pages.find(({ id }) => id === page.id);
      const redactionIndex = present?.redactions.indexOf(rect) ?? -1;
      app.set(selection, { content: redactionIndex < 0 ? null : { pageId: page.id, redactionIndex } });
    },
  );
}
