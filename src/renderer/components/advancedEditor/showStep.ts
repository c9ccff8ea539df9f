import { type Change, changesOf, type EditedDocument } from '../../../core/advancedEditor/changes/followedChanges';
import type { Rect } from '../../../core/geometry/geometry';
import { editOf, pageTextBlocks } from '../../pdf/editing/pageEditing';
import { additions, laidOutPages } from '../../state/advancedEditor/editorUi';
import { isLookedAt, showInEditor } from '../../state/advancedEditor/editorView';
import { documentState, sourceLookup } from '../../state/document/document';
import type { AppWindow } from '../../window/appWindow';
import { roughBox } from '../textEditing/textPlace';
import { placeOfBox } from './goTo';

/** Of a step that has changed more, so many places are asked about. */
const MOST_ASKED = 20;

export const presentDocument = (app: AppWindow): EditedDocument => ({
  pages: app.get(documentState).pages,
  additions: app.get(additions),
});

/** A step back or forth shows what it changes: the view goes there, unless one looks at some of it. */
export async function showStep(app: AppWindow, before: EditedDocument) {
  const now = presentDocument(app);
  const changes = changesOf({ since: before }, now);
  const [first] = changes;
  if (!first) {
    const records = new Set(before.pages);
    const page = now.pages.length === before.pages.length && now.pages.find(page => !records.has(page));
    if (page && !isLookedAt(app, page.id)) showInEditor(app, page.id);
    return;
  }
  for (const change of changes.filter(({ pageId }) => isLookedAt(app, pageId)).slice(0, MOST_ASKED)) {
    const place = await placeOf(app, change);
    if (!place || isLookedAt(app, change.pageId, place)) return;
  }
  const place = await placeOf(app, first);
  // Another step may have followed.
  if (app.get(documentState).pages === now.pages) showInEditor(app, first.pageId, place);
}

/** In page space; nothing for a whole page. */
async function placeOf(app: AppWindow, change: Change): Promise<Rect | undefined> {
  if (change.kind === 'box') {
    const box = change.after ?? change.before;
    return box && placeOfBox(app, box);
  }
  const page = app.get(laidOutPages).find(({ id }) => id === change.pageId);
  const source = page && app.get(sourceLookup)(page.sourceId);
  if (change.kind === 'page' || !source) return undefined;
  const block = (await pageTextBlocks(source, page.pageIndex)).find(({ key }) => key === change.id);
  return block && roughBox(block, editOf(page, block));
}
