/*
 * Connects the sheet of a page to the pointer while the select tool is active. `takePointer` asks
 * `find` which comment an event is for, then calls the handlers for hovering, pressing, clicking,
 * opening and the menu. Hovering moves a small patch under the pointer, which carries the cursor
 * in place of an element of the comment's own. Selecting, opening and the menu go through `whole`,
 * so they work with the comment that `readAs` gives for the one that was hit.
 */
import './selecting.css';
import { useEffect, useEffectEvent, useRef, useState } from 'react';
import type { Annotation } from '../../../../core/comments/annotation';
import { readAs } from '../../../../core/comments/proposals';
import { isPlainNote } from '../../../../core/comments/shownComments';
import { selectComment, whyFixed } from '../../../state/comments/comments';
import { selection } from '../../../state/selection';
import { toolSettings } from '../../../state/tools';
import { useAppWindow, useSlice } from '../../../window/hooks';
import { type PageFrame, pixelIn } from '../../kit/pageLayers/pageFrame';
import { CommentMenu } from './CommentMenu';
import { commentUnder, leavesText } from './commentUnder';
import { dragComment } from './dragComment';
import { openComment } from './openComment';
import { createHovering, hintOf, pointing } from './pointing';
import { takePointer } from './takePointer';

/**
 * Holds the id and not the comment, which may be replaced while the menu is open.
 */
interface OpenMenu {
  x: number;
  y: number;
  id: string;
}

/** Gives the comments of a page to the pointer. They have no elements: a patch under the pointer lends it its shape. */
export function CommentPointer(frame: PageFrame) {
  const app = useAppWindow();
  const patch = useRef<HTMLDivElement>(null);
  const [menu, setMenu] = useState<OpenMenu | null>(null);
  const isActive = useSlice(toolSettings, ({ tool }) => tool === 'select');
  const pageId = frame.page.id;

  /** A drag from there selects the text, until the mark is selected. */
  const leavesDrags = (comment: Annotation) =>
    leavesText(frame, comment) && app.get(selection).comment?.annotationId !== comment.id;

  // Before the patch is mounted there is nothing to measure from, and no comment is found.
  const find = useEffectEvent((event: MouseEvent) =>
    patch.current ? commentUnder(app, frame, patch.current, event) : undefined,
  );
  const whole = useEffectEvent((comment: Annotation) => readAs(frame.page, comment));
  // Moves the patch to the pointer, or hides it when there is no comment, when the comment is a
  // card, or when a drag from it would select text. It is shown before it is moved, and gets the
  // class `fixed` for a comment that `whyFixed` gives a reason for.
  const point = useEffectEvent((event: PointerEvent, comment?: Annotation) => {
    if (!patch.current) return;
    // A card has a shape of its own.
    const isBare = comment && !isPlainNote(comment) && !leavesDrags(comment);
    const pixel = isBare && pixelIn(frame, patch.current.closest('.comments'), event);
    patch.current.hidden = !pixel;
    if (!pixel) return;
    const [x, y] = pixel;
    patch.current.style.translate = `${x}px ${y}px`;
    patch.current.classList.toggle('fixed', !!whyFixed(app, comment));
  });
  const press = useEffectEvent((event: PointerEvent, comment: Annotation) => {
    // On a mark that is not yet selected the press is left to the text below; holding Ctrl drags
    // the mark all the same.
    if (leavesDrags(comment) && !event.ctrlKey) return false;
    // Puts the patch at the press itself, so that this does not depend on a hover before it.
    point(event, comment);
    dragComment(app, frame, patch.current?.closest('.comments') ?? null, event, comment);
    return true;
  });

  useEffect(() => {
    // The listeners belong to the whole sheet, not to the patch, which is hidden most of the time
    // that no comment is under the pointer.
    const sheet = patch.current?.closest<HTMLElement>('.page-canvas');
    if (!sheet || !isActive) return;
    const hovering = createHovering(app, pageId);
    const select = (comment: Annotation) => selectComment(app, { pageId, annotationId: whole(comment).id });
    const stop = takePointer(sheet, {
      find,
      hover(event, seen) {
        point(event, seen);
        const comment = seen && whole(seen);
        sheet.title = comment ? hintOf(comment) : '';
        // The buttons of a comment belong to it.
        const isOnControl = event.target instanceof Element && event.target.closest('.comment-trash, .note-control');
        // Over such a button the comment hovered before stays hovered, even if the pointer is
        // beside its shape. Otherwise the button would vanish as the pointer reaches it.
        hovering.over(isOnControl ? app.get(pointing).hovered?.annotationId : comment?.id);
      },
      press,
      click: select,
      open: comment => openComment(app, pageId, whole(comment)),
      openMenu({ clientX: x, clientY: y }, comment) {
        select(comment);
        setMenu({ x, y, id: whole(comment).id });
      },
    });
    // Runs also when the tool or page changes: without it a hover and a title would remain on a
    // sheet that no longer answers.
    return () => {
      stop();
      hovering.end();
      sheet.title = '';
    };
  }, [app, isActive, pageId]);

  // Looked up on every render, so the menu gets the present comment and disappears when that is
  // deleted.
  const comment = menu && frame.page.annotations.find(({ id }) => id === menu.id);
  return (
    <>
      <div ref={patch} className="comment-pointer" hidden />
      {comment && <CommentMenu x={menu.x} y={menu.y} pageId={pageId} comment={comment} onClose={() => setMenu(null)} />}
    </>
  );
}
