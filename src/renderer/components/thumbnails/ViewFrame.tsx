/*
 * Draws the frame over a thumbnail and turns pulls on it into fractions of the page. A pull on its
 * inside reports each move at once, and the frame follows when a new area comes back. A pull on a
 * handle changes a provisional area instead, and reports the zoom at its end.
 */
import { type MouseEvent, type PointerEvent, useState } from 'react';
import type { Rect, Size } from '../../../core/geometry/geometry';
import { FRAME_HANDLES, type FrameHandle, isWholePage, resizeFrame } from '../../../core/viewer/viewFrame';
import { clamp } from '../../../shared/clamp';
import { t } from '../../i18n';
import { followPointer } from '../kit/gestures/followPointer';

interface ViewFrameProps {
  /**
   * Left, top, right and bottom, as fractions of the page.
   */
  area: Rect;
  /** Of the thumbnail's picture. */
  size: Size;
  onPan(fx: number, fy: number): void;
  onZoom?(fx: number, fy: number, factor: number): void;
}

/** With these keys one selects several pages, whose thumbnails lie below the frame. */
const selectsPages = ({ shiftKey, ctrlKey }: MouseEvent) => shiftKey || ctrlKey;

const percent = (fraction: number) => `${100 * fraction}%`;

/** The part of a page that the view shows. Moving it moves the view, and its handles zoom. */
export function ViewFrame({ area, size, onPan, onZoom }: ViewFrameProps) {
  // Set only while a handle is pulled; it then hides the true area.
  const [provisional, setProvisional] = useState<Rect | null>(null);
  if (isWholePage(area)) return null;

  /** The followers get fractions of the page. */
  function grab(press: PointerEvent, move: (dx: number, dy: number) => void, end?: (isReleased: boolean) => void) {
    // Other buttons, and presses with Shift or Ctrl, are left to the thumbnail below.
    if (press.button !== 0 || selectsPages(press)) return;
    // A handle lies inside the frame, whose own listener would pan as well.
    press.stopPropagation();
    // Or the page would be dragged.
    press.preventDefault();
    press.currentTarget.setPointerCapture(press.pointerId);
    followPointer(press, {
      move: (_, dx, dy) => move(dx / size.width, dy / size.height),
      end: release => end?.(!!release),
    });
  }

  function pan(press: PointerEvent) {
    const [left, top, right, bottom] = area;
    // The frame keeps its size within the page: from 0.2 to 0.7, a move by 0.6 would put the left
    // side at 0.8, but it stops at 0.5, with the right side at 1.
    grab(press, (dx, dy) => onPan(clamp(left + dx, 0, 1 - right + left), clamp(top + dy, 0, 1 - bottom + top)));
  }

  function resize(press: PointerEvent, handle: FrameHandle) {
    let resized = { area, factor: 1 };
    grab(
      press,
      (dx, dy) => {
        // Worked out from the area at the press each time, so that moves don't add up.
        resized = resizeFrame(area, handle, dx, dy);
        setProvisional(resized.area);
      },
      isReleased => {
        setProvisional(null);
        // A pull that was broken off, or a factor such as 1.005, leaves the zoom as it is.
        if (isReleased && Math.abs(resized.factor - 1) > 0.01)
          onZoom?.(resized.area[0], resized.area[1], resized.factor);
      },
    );
  }

  const [left, top, right, bottom] = provisional ?? area;
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions lint/a11y/useKeyWithClickEvents: keys scroll the view itself
    <div
      className="view-frame"
      style={{ left: percent(left), top: percent(top), width: percent(right - left), height: percent(bottom - top) }}
      title={
        onZoom
          ? t('Partie affichée : glisser pour changer la vue, tirer un coin ou un bord pour changer le zoom')
          : t('Partie affichée : glisser pour changer la vue')
      }
      onPointerDown={pan}
      onClick={click => selectsPages(click) || click.stopPropagation()}
    >
      {onZoom &&
        Object.entries(FRAME_HANDLES).map(([handle, [x, y]]) => (
          <span
            key={handle}
            style={{ left: percent(x), top: percent(y), cursor: `${handle}-resize` }}
            onPointerDown={press => resize(press, handle as FrameHandle)}
          />
        ))}
    </div>
  );
}
