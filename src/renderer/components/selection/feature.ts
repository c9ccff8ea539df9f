/*
 * Provides the commands that select and delete, and keeps the selection true to the document.
 * While the feature runs, a change of the pages goes to `dropWhatIsGone`, which compares each kind
 * of selection with the new pages and writes only what has to shrink or go. The deletions
 * themselves come from other features, looked up by the kind that `deletable` gives.
 */
import type { Pages } from '../../../core/document/pageList';
import { allOff } from '../../../shared/signal';
import { documentState } from '../../state/document/document';
import { followSelectedZone } from '../../state/redaction/redaction';
import { deletable, deselectEverything, selection, selectPages } from '../../state/selection';
import type { AppWindow } from '../../window/appWindow';
import { type Feature, provided } from '../../window/feature';
import { watch } from '../../window/slices';
import { showForgotten } from '../kit/placed/inSight';

export const selectionFeature: Feature = {
  commands: {
    selectAll: app => selectPages(app, app.get(documentState).pages),
    deselectAll: deselectEverything,
    delete(app) {
      // Nothing is deleted when `showForgotten` answers true, nor when no feature provides a
      // deletion for this kind.
      const kind = app.get(deletable);
      if (kind && !showForgotten(app)) app.get(provided).deletions[kind]?.run(app);
    },
  },
  start: app =>
    allOff(
      followSelectedZone(app),
      watch(
        app,
        documentState,
        state => state.pages,
        pages => dropWhatIsGone(app, pages),
      ),
    ),
};

/** What leaves the document leaves the selection. */
function dropWhatIsGone(app: AppWindow, pages: Pages) {
  const { pages: selected, comment, content, objects, pageObjects } = app.get(selection);
  const staying = selected.size === 0 ? [] : pages.flatMap(({ id }) => (selected.has(id) ? id : []));
  // Writes only after a loss, so other changes of the document keep the same set. With a and c
  // selected and c removed, one is less than two and the set becomes a alone.
  if (staying.length < selected.size) app.set(selection, { pages: new Set(staying) });

  const pageOf = ({ pageId }: { pageId: string }) => pages.find(({ id }) => id === pageId);
  // A missing page gives undefined here, so the comment is dropped with its page as well as alone.
  if (comment && !pageOf(comment)?.annotations.some(({ id }) => id === comment.annotationId))
    app.set(selection, { comment: null });
  if (content && !pageOf(content)?.redactions[content.redactionIndex]) app.set(selection, { content: null });
  if (pageObjects && !pageOf(pageObjects)) app.set(selection, { pageObjects: null });
  if (!objects) return;
  // If the page is gone this set is empty, no id stays, and the selection becomes null rather than
  // an empty list.
  const present = new Set(pageOf(objects)?.objects.map(({ id }) => id));
  const ids = objects.ids.filter(id => present.has(id));
  if (ids.length < objects.ids.length) app.set(selection, { objects: ids.length ? { ...objects, ids } : null });
}
