import { useLayoutEffect, useRef } from 'react';
import type { FormWidget } from '../../../../core/forms/formWidget';
import { intersect, type Point, type Rect, transformRect } from '../../../../core/geometry/geometry';
import { clamp } from '../../../../shared/clamp';
import { formFilling, isAt, type RefusedAnswer } from '../../../state/forms/formFilling';
import { useSlice } from '../../../window/hooks';
import type { PageFrame } from '../../kit/pageLayers/pageFrame';
import { refusalId } from './Control';

interface RefusalProps extends RefusedAnswer {
  frame: PageFrame;
  /** All fields of the page. */
  widgets: readonly FormWidget[];
}

const GAP_PX = 4;

/**
 * What is wrong, beside the field: where it covers no other one, if there is such a place. It is seen as long as the
 * user has to do with it, or a form of many wrong answers would disappear behind them.
 */
export function Refusal({ frame, at, widget, widgets, message }: RefusalProps) {
  const note = useRef<HTMLParagraphElement>(null);
  const place = { pageId: frame.page.id, at };
  const isSeen = useSlice(formFilling, ({ focused, told }) => isAt(focused, place) || isAt(told, place));
  useLayoutEffect(() => {
    if (!note.current || !isSeen) return;
    const { offsetWidth: width, offsetHeight: height } = note.current;
    const [left, top, right, bottom] = transformRect(frame.toLayer, widget.rect);
    const places: Point[] = [
      [right + GAP_PX, top],
      [left, bottom + GAP_PX],
      [left - width - GAP_PX, top],
      [left, top - height - GAP_PX],
    ];
    const fields = widgets.map(({ rect }) => transformRect(frame.toLayer, rect));
    const isFree = ([x, y]: Point) => {
      const box: Rect = [x, y, x + width, y + height];
      const isOnPage = x >= 0 && y >= 0 && box[2] <= frame.width && box[3] <= frame.height;
      return isOnPage && !fields.some(field => intersect(field, box));
    };
    const [x, y] = places.find(isFree) ?? [
      clamp(left, 0, Math.max(frame.width - width, 0)),
      top > height ? top - height - GAP_PX : bottom + GAP_PX,
    ];
    Object.assign(note.current.style, { left: `${x}px`, top: `${y}px` });
  }, [frame, widget, widgets, isSeen]);

  return (
    <p ref={note} id={refusalId(frame.page.id, at)} role="alert" hidden={!isSeen} className="field-refusal">
      {message}
    </p>
  );
}
