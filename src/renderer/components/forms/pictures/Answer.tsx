import { memo, use, useLayoutEffect, useRef, useState } from 'react';
import { USUAL_BORDER } from '../../../../core/forms/fields/formField';
import { type FormValue, isSameAnswer } from '../../../../core/forms/formValue';
import type { FormWidget } from '../../../../core/forms/formWidget';
import { hexOf } from '../../../../core/geometry/color';
import { type Rect, transformRect } from '../../../../core/geometry/geometry';
import { type Box, boxOfRect } from '../../../../core/viewer/pageLayout';
import { isFinished } from '../../../pdf/drawing/canvas';
import type { AnnotationPicture } from '../../../pdf/drawing/drawAnnotation';
import { groundColor } from '../../../pdf/drawing/groundColor';
import { MissingInPicture } from '../../../state/comments/shownComments';
import type { PageFrame } from '../../kit/pageLayers/pageFrame';
import { PictureHolder } from '../../kit/pages/PageCanvas';
import { usePixelRatio } from '../../kit/pages/usePixelRatio';
import { pictureUrl } from './pictureUrl';

/** Of a field, in points: so far its frame reaches. */
export const FRAME = 1.5;

interface AnswerProps {
  frame: PageFrame;
  widget: FormWidget;
  answer: FormValue;
  /** The picture of the answer. Until it is drawn, the field is seen empty, and its control shows the answer. */
  picture: AnnotationPicture | null | undefined;
  /** The picture is seen with those of other answers. */
  isJoined: boolean;
}

interface Drawn {
  picture: AnnotationPicture;
  rect: Rect;
  answer: FormValue;
}

/** Where a picture lies on its page. One of a field that has been moved or sized since goes with it. */
function placeOf({ picture: { box, scale }, rect }: Drawn, { toLayer, scale: present }: PageFrame, now: Rect): Box {
  const stretch = present / scale;
  const place = {
    left: box.left * stretch,
    top: box.top * stretch,
    width: box.width * stretch,
    height: box.height * stretch,
  };
  if (rect === now) return place;
  const [before, after] = [rect, now].map(rect => boxOfRect(transformRect(toLayer, rect))) as [Box, Box];
  const [across, down] = [after.width / before.width, after.height / before.height];
  return {
    left: after.left + (place.left - before.left) * across,
    top: after.top + (place.top - before.top) * down,
    width: place.width * across,
    height: place.height * down,
  };
}

/** The new look of a field. */
export const Answer = memo(({ frame, widget, answer, picture, isJoined }: AnswerProps) => {
  const canvas = useRef<HTMLCanvasElement>(null);
  const { rect, record } = widget;
  const { scale } = frame;
  const [last, setLast] = useState<Drawn>();
  const pixelRatio = usePixelRatio();
  if (picture && picture !== last?.picture) setLast({ picture, rect, answer });
  const drawn = picture ? { picture, rect, answer } : last;
  const shown = isJoined ? undefined : drawn?.picture;
  // Until a field that was moved or recoloured is drawn anew, it is seen as it was.
  const isWhole = !!picture || (!!record && !!last && isSameAnswer(last.answer, answer));
  // The browser leaves out lines of a picture that it shows much smaller, as thumbnails do: it is made smaller here.
  const part = shown ? (scale * pixelRatio) / shown.scale : 1;
  const reduced = part < 0.5 ? part : 1;

  const url = shown && isWhole ? pictureUrl(shown.canvas, reduced) : undefined;

  useLayoutEffect(() => {
    const context = canvas.current?.getContext('2d', { willReadFrequently: true });
    if (!context || !shown) return;
    const { width, height } = shown.canvas;
    context.setTransform(reduced, 0, 0, reduced, 0, 0);
    context.imageSmoothingQuality = 'high';
    context.clearRect(0, 0, width, height);
    context.drawImage(shown.canvas, 0, 0);
    if (isWhole) return;
    const frame = FRAME * shown.scale;
    const inner = [frame, frame, width - 2 * frame, height - 2 * frame] as const;
    context.clearRect(...inner);
    context.fillStyle = groundColor(shown.canvas, ...inner);
    context.fillRect(...inner);
  }, [shown, isWhole, reduced]);

  if (isJoined) return null;
  if (!drawn || !shown) {
    if (!record || picture === null) return null;
    const isAsInFile = record.origin !== undefined && isSameAnswer(answer, widget.value);
    return isAsInFile ? <FormerLook frame={frame} widget={widget} /> : <PlainFrame frame={frame} widget={widget} />;
  }
  const style = { ...placeOf(drawn, frame, rect), mixBlendMode: shown.blendMode as 'multiply' };
  if (url) return <div style={{ ...style, background: `url(${url}) 0 0 / 100% 100%` }} />;
  return (
    <canvas
      ref={canvas}
      width={Math.ceil(shown.canvas.width * reduced)}
      height={Math.ceil(shown.canvas.height * reduced)}
      style={style}
    />
  );
});

/** Of a field of the file that has just been moved or changed for the first time: what the page's picture has of it. */
function FormerLook({ frame, widget }: Pick<AnswerProps, 'frame' | 'widget'>) {
  const canvas = useRef<HTMLCanvasElement>(null);
  const holder = use(PictureHolder);
  const isThere = !use(MissingInPicture).includes(widget.id);
  const { toLayer, width } = frame;
  const { rect, record } = widget;
  const [former] = useState(() => ({
    isThere,
    box: boxOfRect(transformRect(toLayer, record?.read?.rect ?? rect)),
    pageWidth: width,
  }));

  useLayoutEffect(() => {
    const picture = [...(holder.current?.querySelectorAll('canvas') ?? [])].find(isFinished);
    const context = canvas.current?.getContext('2d');
    if (!picture || !context) return;
    const pixels = picture.width / former.pageWidth;
    const { left, top, width, height } = former.box;
    context.canvas.width = Math.ceil(width * pixels);
    context.canvas.height = Math.ceil(height * pixels);
    context.drawImage(picture, -left * pixels, -top * pixels);
  }, [holder, former]);

  if (!former.isThere) return <PlainFrame frame={frame} widget={widget} />;
  return <canvas ref={canvas} style={boxOfRect(transformRect(toLayer, rect))} />;
}

/** Of a field that has never been drawn. */
function PlainFrame({ frame: { toLayer }, widget: { rect, record } }: Pick<AnswerProps, 'frame' | 'widget'>) {
  const { border = USUAL_BORDER, background } = record?.appearance ?? {};
  return (
    <div
      style={{
        ...boxOfRect(transformRect(toLayer, rect)),
        border: border ? `1px solid ${hexOf(border)}` : undefined,
        background: background ? hexOf(background) : undefined,
      }}
    />
  );
}
