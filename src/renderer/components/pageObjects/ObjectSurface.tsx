/*
 * Shows the objects of a page as frames and turns pointer and keyboard input into selections and
 * edits. The objects read from the file are joined with the page's edits into one placed list,
 * from which frames, handles, bar and menu are all drawn. Input goes through one set of actions
 * shared by pointer and keys; these change the selection or call the edit functions, and the
 * changed page then gives a new list. After a drag, the held picture stays over the page until the
 * page's own picture has caught up.
 */
import { type PointerEvent, use, useEffect, useMemo, useState } from 'react';
import { intersect, type Rect, transformRect } from '../../../core/geometry/geometry';
import { drawingOrder } from '../../../core/pageObjects/drawingOrder';
import { isChanged } from '../../../core/pageObjects/objectEdit';
import { boxOfRect, rectOfBox } from '../../../core/viewer/pageLayout';
import { t } from '../../i18n';
import { pageObjects } from '../../pdf/editing/pageObjects';
import { setStatus } from '../../state/frame/status';
import { useAppWindow } from '../../window/hooks';
import { ContextMenu } from '../kit/menus/Menu';
import { arrowMove } from '../kit/pageLayers/arrowMove';
import type { PageFrame } from '../kit/pageLayers/pageFrame';
import { traceRect } from '../kit/pageLayers/traceRect';
import { useOncePictured } from '../kit/pageLayers/useOncePictured';
import { PictureHolder } from '../kit/pages/PageCanvas';
import { isAdding, type OpenedMenu, type PlacedThings, placedEvents, toggle } from '../kit/placed/placedEvents';
import { placedKeys } from '../kit/placed/placedKeys';
import { usePlacedSelection } from '../kit/placed/usePlacedSelection';
import { dragFrames } from './dragFrames';
import { deleteObjects, editsOf, groupOf, moveObjects, regroup, restoreObject } from './editPageObjects';
import { ObjectBar } from './ObjectBar';
import { ObjectFrames } from './ObjectFrames';
import { ObjectHandles } from './ObjectHandles';
import { objectMenu } from './objectMenu';
import { type PlacedObject, placeObject } from './placedObject';

/** In pixels, both ways: a smaller frame is a click. */
const LEAST_MARQUEE = 4;

/**
 * The result has the order of placed, not that of the keys. Keys without a placed object drop out,
 * as do deleted objects, which can stay selected but can't be moved.
 */
function presentAmong(placed: readonly PlacedObject[], keys: readonly string[]) {
  const among = new Set(keys);
  return placed.filter(({ object, edit }) => among.has(object.key) && !edit.deleted);
}

/** Lies over a page's own content, and has the pointer there alone. */
export function ObjectSurface({ frame }: { frame: PageFrame }) {
  const app = useAppWindow();
  const { page, source, toLayer } = frame;
  // Suspends until the objects are read; the Suspense around this component shows its fallback
  // meanwhile. React needs the same promise again at each render for the same page, or it would
  // suspend anew.
  const read = use(pageObjects(source, page.pageIndex));
  const picture = use(PictureHolder);
  // What removes the picture held after a drag, or null when none is waiting.
  const [settling, setSettling] = useState<(() => void) | null>(null);
  // In page space, as traced; toLayer brings it to pixels for drawing.
  const [marquee, setMarquee] = useState<Rect | null>(null);
  const [menu, setMenu] = useState<OpenedMenu | null>(null);

  // From the lowest object to the topmost. Deleted ones are kept, because their frames are where a
  // double click restores them.
  const placed = useMemo(() => {
    const editOf = editsOf(page);
    const sheet: Rect = [0, 0, frame.width, frame.height];
    return (
      drawingOrder(read, page.objectEdits)
        .map(object => placeObject(frame, object, editOf(object)))
        // What a file has beyond the edges of a page was never seen; what was brought there is still wanted.
        .filter(({ edit, box }) => isChanged(edit) || intersect(rectOfBox(box), sheet))
    );
  }, [read, page, frame]);
  const { chosen, isChosen, selecting } = usePlacedSelection('pageObjects', page.id);
  const present = useMemo(() => presentAmong(placed, chosen), [placed, chosen]);

  // What was dragged is drawn at its new place by now.
  useOncePictured(frame, !!settling, () => setSettling(null));
  // The cleanup is what removes the held picture: it runs when settling goes back to null, when
  // another drag replaces it, and when the surface unmounts. Whoever clears the state must not
  // call the function as well.
  useEffect(() => () => settling?.(), [settling]);

  const { selected, select } = selecting;
  // Finds deleted objects too, unlike objectsOf, since restoring starts from one of them.
  const find = (key?: string) => placed.find(({ object }) => object.key === key);
  const objectsOf = (keys: readonly string[]) => ({
    pageId: page.id,
    objects: presentAmong(placed, keys).map(({ object }) => object),
  });

  function traceMarquee(press: PointerEvent<HTMLElement>) {
    traceRect(app, frame, press.currentTarget, press, {
      draw: setMarquee,
      end(rect) {
        // Without a rectangle the press counts as a click: the empty one has no width or height
        // and falls under the limit below. A trace of 3 by 3 pixels is a click too, but 3 by 10 is
        // a marquee, as one long side is enough.
        const traced = transformRect(toLayer, rect ?? [0, 0, 0, 0]);
        const { width, height } = boxOfRect(traced);
        if (width < LEAST_MARQUEE && height < LEAST_MARQUEE) {
          // Some programs draw a logo, or a whole page, in lines that can't be told from those around.
          if (!selected().length) setStatus(app, t('Cliquez sur une image ou un dessin.'));
          // A click beside the objects clears the selection, whether or not a modifier key is
          // held.
          return select([]);
        }
        const hit = placed.filter(({ edit, box }) => !edit.deleted && intersect(rectOfBox(box), traced));
        // With a modifier key the marquee adds to what was selected; otherwise it starts afresh.
        const before = isAdding(press) ? selected() : [];
        // Touching an object is enough, and it brings its whole group. With a selected and b hit
        // in the group [b, c], the result is [a, b, c]; the set drops keys that come twice.
        select([...new Set([...before, ...hit.flatMap(({ object }) => groupOf(page, object.key))])]);
      },
    });
  }

  const things: PlacedThings = {
    ...selecting,
    // The pressed key goes last: for the group [a, b, c] and a press on b this gives [a, c, b].
    groupOf: key => [...groupOf(page, key).filter(other => other !== key), key],
    drag(press) {
      // With Ctrl or Shift one only chooses.
      if (!press.handle && isAdding(press.press)) return;
      // A handle drags its own object, a frame the whole selection. From a deleted object the list
      // is empty, and dragFrames then returns at once.
      dragFrames(app, frame, press, {
        dragged: find(press.id)?.edit.deleted ? [] : presentAmong(placed, press.handle ? [press.id] : selected()),
        picture: picture.current,
        // Wrapped in a function because React would call remove itself as an updater and store its
        // result.
        settle: remove => setSettling(() => remove),
      });
    },
    pressBeside: traceMarquee,
    open(key) {
      const pressed = find(key);
      if (pressed?.edit.deleted) restoreObject(app, page.id, pressed.object);
    },
    openMenu: setMenu,
  };
  const takeKey = placedKeys(things, {
    arrow: press => arrowMove(frame, press),
    move: (by, keys) => moveObjects(app, objectsOf(keys), by),
    remove: keys => deleteObjects(app, objectsOf(keys)),
    take({ key, ctrlKey, shiftKey }, focused) {
      // Shift makes the key an upper-case G, hence toLowerCase. Ctrl + G groups the selection,
      // Ctrl + Shift + G ends its groups. False tells that a key was not taken.
      if (ctrlKey && key.toLowerCase() === 'g') regroup(app, page.id, selected(), !shiftKey);
      else if (ctrlKey || !focused || (key !== 'Enter' && key !== ' ')) return false;
      else if (find(focused)?.edit.deleted) things.open(focused);
      else toggle(things, focused);
      return true;
    },
  });

  // Looked up anew at each render, so the menu works on the object's present edit and disappears
  // if the object is no longer placed. The bar gives way while the menu is open.
  const pressedFor = menu && find(menu.id);
  return (
    <>
      {/* biome-ignore lint/a11y/noStaticElementInteractions: its frames can be reached with the keyboard */}
      <div className="page-objects" {...placedEvents(things)} onKeyDown={takeKey}>
        <ObjectFrames placed={placed} isChosen={isChosen} groups={page.objectGroups} />
        {present.length === 1 && chosen.length === 1 && present[0] && <ObjectHandles {...present[0]} />}
        {marquee && <div className="page-objects-marquee" style={boxOfRect(transformRect(toLayer, marquee))} />}
      </div>
      {present.length > 0 && !pressedFor && <ObjectBar frame={frame} present={present} />}
      {pressedFor && (
        <ContextMenu
          x={menu.x}
          y={menu.y}
          items={objectMenu(app, page, pressedFor, present)}
          onClose={() => setMenu(null)}
        />
      )}
    </>
  );
}
