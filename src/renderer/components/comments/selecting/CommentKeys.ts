/*
 * Listens for keys on the window while a comment of the page is selected, and turns them into
 * opening or moving. A press passes several checks first: who has the keys, whether the selection
 * is in sight, and whether anything selected can move. A press that fails them is not consumed and
 * goes on to other listeners. A move is limited once for the whole group, then written to the page
 * in one call.
 */
import { useEffect, useEffectEvent } from 'react';
import { annotationBounds } from '../../../../core/comments/shape/bounds';
import { translateAnnotation } from '../../../../core/comments/shape/changeShape';
import { moveWithin } from '../../../../core/placed/placeOnSheet';
import { replaceComments, selectedComments, viewOfPage, whyFixed } from '../../../state/comments/comments';
import { useAppWindow } from '../../../window/hooks';
import { consume } from '../../kit/keys/focus';
import { hasViewerKeys } from '../../kit/keys/viewerKeys';
import { arrowMove } from '../../kit/pageLayers/arrowMove';
import type { PageFrame } from '../../kit/pageLayers/pageFrame';
import { drawnPages, isSelectionInSight } from '../../kit/placed/inSight';
import { leavesText } from './commentUnder';
import { openComment } from './openComment';
import { useSelectedOn } from './shownForm';

/** While the document has the keys, arrows move the selected comments of a page, and Enter opens the first. */
export function CommentKeys(frame: PageFrame) {
  const app = useAppWindow();
  const selected = useSelectedOn(frame);
  const isActive = !!selected;

  // As an effect event it sees the present frame and selection, so the listener need not be
  // registered again when these change.
  const takeKey = useEffectEvent((press: KeyboardEvent) => {
    if (!selected || !hasViewerKeys(app) || !drawnPages(app, frame.page.id).some(isSelectionInSight)) return;
    const { key, ctrlKey, altKey, shiftKey } = press;
    if (key === 'Enter' && !ctrlKey && !altKey && !shiftKey) {
      consume(press);
      return openComment(app, frame.page.id, selected);
    }
    const by = arrowMove(frame, press);
    const view = viewOfPage(app, frame.page.id);
    // What is marked on the text belongs there: the arrows scroll.
    const moved = app.get(selectedComments).filter(comment => !leavesText(frame, comment) && !whyFixed(app, comment));
    // Leaving before `consume` lets the key do its usual work, such as scrolling.
    if (!by || !view || !moved.length) return;
    consume(press);
    // One limited step for all the boxes together, so that the comments keep their distances from
    // each other at the edge of the sheet.
    const [dx, dy] = moveWithin(by, moved.map(annotationBounds), view);
    // With no way left to go the key stays consumed, but the page is not written.
    if (dx || dy)
      replaceComments(
        app,
        frame.page.id,
        moved.map(comment => translateAnnotation(comment, dx, dy)),
      );
  });
  useEffect(() => {
    if (!isActive) return;
    const listener = (press: KeyboardEvent) => takeKey(press);
    // Registered for the capture phase, so it runs before listeners on the elements inside the
    // window. Removal must name the same phase, or the listener would stay.
    addEventListener('keydown', listener, true);
    return () => removeEventListener('keydown', listener, true);
  }, [isActive]);
  return null;
}
