/*
 * Turns pointer and key input over a page into calls to the gesture of the current tool. A press
 * starts the gesture at a point in page space, and followPointer then feeds it the moves and the
 * release. A trace in openTrace outlasts a single press: it is led while no button is down, and a
 * double click or the context menu finishes it.
 */
import './CreationSurface.css';
import { type MouseEvent, type PointerEvent, useRef, useState } from 'react';
import { applyMatrix, type Point } from '../../../../core/geometry/geometry';
import { t } from '../../../i18n';
import { clearDrafts } from '../../../state/comments/commentDrafts';
import { commentsUi } from '../../../state/comments/comments';
import { toolSettings } from '../../../state/tools';
import { snapDisplayPoint } from '../../../state/viewer/viewAids';
import { useAppWindow, useSlice } from '../../../window/hooks';
import { classes } from '../../kit/classes';
import { followPointer } from '../../kit/gestures/followPointer';
import { ContextMenu } from '../../kit/menus/Menu';
import { type PageFrame, pixelIn } from '../../kit/pageLayers/pageFrame';
import { usePlaceByKey } from '../../kit/placed/usePlaceByKey';
import { FREE_HAND, GESTURES } from './gestures';
import { placeByKey } from './placeByKey';
import { dropTrace, finishTrace, leadTrace, openTrace } from './traceShape';

type Place = Pick<MouseEvent, 'clientX' | 'clientY'>;

/** Lies over the page while a comment tool is in hand, and has the pointer alone. */
export function CreationSurface(frame: PageFrame) {
  const app = useAppWindow();
  const surface = useRef<HTMLDivElement>(null);
  // A ref, because pointAt writes it at each move and that must not draw the surface again.
  const last = useRef<Point>([0, 0]);
  const [menu, setMenu] = useState<Place | null>(null);
  const tool = useSlice(toolSettings, settings => settings.tool);
  usePlaceByKey(frame, surface, at => placeByKey({ app, frame, tool }, at));
  const start = GESTURES[tool];
  // A tool without a gesture gets no surface, which leaves the pointer to the page below. The
  // check has to follow the hooks.
  if (!start) return null;

  /** In page space. A page that has left the view keeps the last one. */
  function pointAt(place: Place): Point {
    const pixel = pixelIn(frame, surface.current, place);
    if (!pixel) return last.current;
    const [x, y] = pixel;
    // Snapping works on display pixels, so it comes before the change to page space. Free-hand
    // tools skip it and follow the pointer exactly.
    const shown = FREE_HAND.includes(tool) ? { x, y } : snapDisplayPoint(app, x, y, frame.scale);
    last.current = applyMatrix(frame.toPage, [shown.x, shown.y]);
    return last.current;
  }

  function press(event: PointerEvent) {
    // Other buttons pass, so a right click draws nothing and can still bring the trace's menu.
    if (event.button !== 0) return;
    event.preventDefault();
    event.stopPropagation();
    // A press beside a text that is being written only ends that.
    const isWriting = !!app.get(commentsUi).editor;
    // Has to come after isWriting is read: moving the focus can end the editor, and the same press
    // would then start a drawing.
    surface.current?.closest<HTMLElement>('.viewer')?.focus({ preventScroll: true });
    // A gesture may return nothing when the press alone was all it needed; then no pointer is
    // followed.
    const gesture = !isWriting && start?.({ app, frame, tool }, pointAt(event));
    if (!gesture) return;
    // Asks the state each time, as `tool` is the one from the press. If the tool changes in
    // mid-drag, moves are ignored and the release clears the drafts instead of ending the gesture.
    const isInHand = () => app.get(toolSettings).tool === tool;
    followPointer(event, {
      move: to => isInHand() && gesture.move?.(pointAt(to)),
      end: release => (release && isInHand() ? gesture.end?.(pointAt(release)) : clearDrafts(app)),
    });
  }

  return (
    <>
      {/* biome-ignore lint/a11y/noStaticElementInteractions lint/a11y/useKeyWithClickEvents: drawing takes a pointer */}
      <div
        ref={surface}
        className={classes('creation-surface', tool)}
        onPointerDown={press}
        onPointerMove={event => event.buttons === 0 && leadTrace(app, frame.page.id, pointAt(event))}
        // The page below would be selected.
        onClick={event => event.stopPropagation()}
        onDoubleClick={() => finishTrace(app)}
        onContextMenu={event => {
          // Only the page that holds the open trace replaces the usual context menu.
          if (app.get(openTrace).trace?.pageId !== frame.page.id) return;
          event.preventDefault();
          setMenu({ clientX: event.clientX, clientY: event.clientY });
        }}
      >
        {tool === 'note' && <div className="margin" />}
      </div>
      {menu && (
        <ContextMenu
          x={menu.clientX}
          y={menu.clientY}
          onClose={() => setMenu(null)}
          items={[
            { label: t('Terminer'), onClick: () => finishTrace(app) },
            { label: t('Annuler le tracé'), onClick: () => dropTrace(app) },
          ]}
        />
      )}
    </>
  );
}
