import { use, useLayoutEffect, useRef } from 'react';
import { inflate, type Rect, transformRect } from '../../../../core/geometry/geometry';
import { boxOfRect } from '../../../../core/viewer/pageLayout';
import { isFinished } from '../../../pdf/drawing/canvas';
import { groundColor } from '../../../pdf/drawing/groundColor';
import type { PageFrame } from '../../kit/pageLayers/pageFrame';
import { PictureHolder } from '../../kit/pages/PageCanvas';
import { FRAME } from './Answer';

/** Of a frame that is drawn on the edge, in points. */
const EDGE = 0.5;

interface OldAnswerProps {
  frame: PageFrame;
  /** Where the file has the field. */
  rect: Rect;
  /** The frame of the field goes too. */
  isGone: boolean;
}

/** Covers what a field has shown before, until the page's picture is drawn without it. */
export function OldAnswer({ frame, rect, isGone }: OldAnswerProps) {
  const cover = useRef<HTMLDivElement>(null);
  const holder = use(PictureHolder);
  const { toLayer, width } = frame;
  const place = boxOfRect(transformRect(toLayer, inflate(rect, isGone ? EDGE : -FRAME)));
  const { left, top } = place;
  useLayoutEffect(() => {
    const picture = [...(holder.current?.querySelectorAll('canvas') ?? [])].find(isFinished);
    if (!picture || !cover.current) return;
    const { offsetWidth, offsetHeight } = cover.current;
    const pixels = picture.width / width;
    const part = [left, top, offsetWidth, offsetHeight].map(length => length * pixels);
    cover.current.style.background = groundColor(picture, ...(part as [number, number, number, number]));
  }, [left, top, width, holder]);
  return <div ref={cover} style={place} />;
}
