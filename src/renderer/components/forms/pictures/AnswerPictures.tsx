import './AnswerPictures.css';
import { memo, use, useEffect, useLayoutEffect, useRef } from 'react';
import { type Rect, transformRect } from '../../../../core/document/geometry';
import type { FormWidget } from '../../../../core/forms/formWidget';
import { boxOfRect } from '../../../../core/viewer/pageLayout';
import type { LayerProps } from '../../../layers';
import { answerPicture, drawAnswers, holdAnswers } from '../../../pdf/answers/answerPictures';
import type { AnnotationPicture } from '../../../pdf/drawing/drawAnnotation';
import { groundColor } from '../../../pdf/drawing/groundColor';
import { MissingInPicture } from '../../../state/shownComments';
import { useAppWindow } from '../../../window/hooks';
import { PictureHolder } from '../../kit/PageCanvas';
import { type PageFrame, usePageFrame } from '../../kit/pageFrame';
import { noteEmptyLooks } from './noteEmptyLooks';
import { usePictures } from './picturedAnswers';

const MINOR_DELAY_MS = 500;

/** The answers that the page's picture does not show. They lie below its comments. */
export default function AnswerPictures({ widgets, ...layer }: LayerProps & { widgets: readonly FormWidget[] }) {
  const frame = usePageFrame(layer);
  const { changed, showing, scale, pictures } = usePictures(layer);
  const missing = use(MissingInPicture);
  const app = useAppWindow();
  const { minor } = layer;

  useEffect(() => holdAnswers(showing, changed), [showing, changed]);
  useEffect(() => {
    const leaving = new AbortController();
    const seen = changed.filter(({ isSeen }) => isSeen);
    // On thumbnails, the pictures of the view will do.
    const missing = () => (minor ? seen.filter(one => answerPicture(showing, one, scale) === undefined) : seen);
    const draw = () => void drawAnswers(showing, missing(), scale, leaving.signal);
    const timer = minor ? setTimeout(draw, MINOR_DELAY_MS) : void draw();
    return () => {
      clearTimeout(timer);
      leaving.abort();
    };
  }, [showing, changed, scale, minor]);
  const { source, pageIndex } = showing;
  useEffect(
    () => void noteEmptyLooks(app, source, pageIndex, widgets).catch(console.error),
    [app, source, pageIndex, widgets],
  );

  if (!frame || changed.length === 0) return null;
  return (
    <div className="answer-pictures">
      {changed.map(
        ({ widget, isLeftOut }) =>
          isLeftOut && !missing.includes(widget.id) && <Ground key={widget.id} frame={frame} rect={widget.rect} />,
      )}
      {pictures.map(
        ({ widget, picture }) => picture && <Answer key={widget.id} picture={picture} scale={frame.scale} />,
      )}
    </div>
  );
}

/** Covers the old answer until the page's picture is drawn without it. */
function Ground({ frame, rect }: { frame: PageFrame; rect: Rect }) {
  const ground = useRef<HTMLDivElement>(null);
  const holder = use(PictureHolder);
  const { toLayer, width, height } = frame;
  const shown = transformRect(toLayer, rect);
  useLayoutEffect(() => {
    const [x1, y1, x2, y2] = transformRect(toLayer, rect);
    const part: Rect = [x1 / width, y1 / height, x2 / width, y2 / height];
    const color = holder.current && groundColor(holder.current, part);
    if (ground.current && color) ground.current.style.background = color;
  }, [toLayer, rect, width, height, holder]);
  return <div ref={ground} style={boxOfRect(shown)} />;
}

const Answer = memo(({ picture, scale }: { picture: AnnotationPicture; scale: number }) => {
  const canvas = useRef<HTMLCanvasElement>(null);
  useLayoutEffect(() => {
    const context = canvas.current?.getContext('2d', { willReadFrequently: true });
    if (!context) return;
    context.globalCompositeOperation = 'copy';
    context.drawImage(picture.canvas, 0, 0);
  }, [picture]);
  const { box, blendMode } = picture;
  const stretch = scale / picture.scale;
  return (
    <canvas
      ref={canvas}
      width={picture.canvas.width}
      height={picture.canvas.height}
      style={{
        left: box.left * stretch,
        top: box.top * stretch,
        width: box.width * stretch,
        height: box.height * stretch,
        mixBlendMode: blendMode as 'multiply',
      }}
    />
  );
});
