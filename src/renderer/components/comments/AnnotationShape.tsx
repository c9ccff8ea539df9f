import { memo, type ReactNode, use } from 'react';
import type { Annotation, Callout, FreeText, Line, TextMark } from '../../../core/comments/annotation';
import type { DashStyle } from '../../../core/comments/commentFormat';
import { calloutLeader } from '../../../core/comments/shape/callout';
import { fillOf } from '../../../core/comments/shape/fill';
import {
  calloutTipShapes,
  type EndingShape,
  lineEndingShapes,
  lineEndsOf,
} from '../../../core/comments/shape/lineEnds';
import { createOutlines } from '../../../core/comments/shape/outlines';
import { inflate, type Rect } from '../../../core/geometry/geometry';
import { dashPattern } from '../../../core/text/lines/paragraphLayout';
import { ShownColors } from '../kit/pageLayers/readingColors';
import { boxPath, cloudPath, ellipsePath, pathOf } from '../kit/pageLayers/svgPaths';
import { NoteIcon } from './NoteIcon';
import { RichTextSvg } from './RichTextSvg';
import { StampPicture } from './StampPicture';

/**
 * A comment in page space, in points: the same as its appearance in the saved file. A highlight lets the text through
 * only in `CommentShapes`.
 */
export const AnnotationShape = memo(({ comment }: { comment: Annotation }) => {
  const { shown } = use(ShownColors);
  const fill = fillOf(comment);
  // There can be thousands, each of one shape: that needs no pass of its own.
  if (comment.kind === 'highlight')
    return <path d={comment.quads.map(boxPath).join('')} fill={shown(comment.color)} fillOpacity={comment.opacity} />;
  return (
    // The opacity is that of the whole: an arrow's head is no darker where it covers its shaft.
    <g opacity={comment.opacity} color={shown(comment.color)} fill={fill ? shown(fill) : 'none'}>
      {shapeOf(comment)}
    </g>
  );
});

function shapeOf(comment: Annotation): ReactNode {
  switch (comment.kind) {
    case 'underline':
    case 'strikeout':
      return comment.quads.map(quad => textLine(comment, quad));
    case 'caret':
      return <path d={OUTLINES.caret(comment)} fill="currentColor" />;
    case 'note':
      return <NoteIcon note={comment} />;
    case 'freetext':
      return <FreeTextShape comment={comment} />;
    case 'callout':
      return callout(comment);
    case 'stamp':
      return <StampPicture stamp={comment} />;
    case 'line':
    case 'arrow':
      return line(comment);
    case 'rectangle':
    case 'ellipse':
      return <path d={OUTLINES.box(comment)} {...strokeOf(comment)} strokeLinejoin={comment.cloudy && 'round'} />;
    case 'ink':
      return <path d={comment.strokes.map(OUTLINES.stroke).join('')} {...strokeOf(comment)} {...ROUND} fill="none" />;
    case 'polygon':
    case 'polyline':
      return <path d={pathOf(comment.points, comment.kind === 'polygon')} {...strokeOf(comment)} {...ROUND} />;
    case 'cloud':
      return <path d={OUTLINES.cloud(comment)} {...strokeOf(comment)} {...ROUND} />;
  }
}

const OUTLINES = createOutlines({ pathOf, boxPath, ellipsePath, cloudPath });

const ROUND = { strokeLinecap: 'round', strokeLinejoin: 'round' } as const;

const strokeOf = ({ width, dash }: { width: number; dash?: DashStyle }) => ({
  stroke: 'currentColor',
  strokeWidth: width,
  strokeDasharray: dashPattern(dash, width).join(' ') || undefined,
});

function textLine(comment: TextMark, quad: Rect) {
  const { matrix, lineWidth, path } = OUTLINES.textLine(comment, quad);
  return (
    <path key={String(quad)} transform={`matrix(${matrix})`} d={path} {...strokeOf({ width: lineWidth })} fill="none" />
  );
}

const ending = ({ points, closed, filled }: EndingShape) => (
  <path
    key={String(points)}
    d={pathOf(points, closed)}
    fill={filled ? 'currentColor' : 'none'}
    strokeDasharray="none"
  />
);

function line(comment: Line) {
  const { from, to, width } = comment;
  const [start, end] = lineEndsOf(comment);
  return (
    <g {...strokeOf(comment)} {...ROUND}>
      <path d={pathOf([from, to])} />
      {lineEndingShapes(to, from, width, start).map(ending)}
      {lineEndingShapes(from, to, width, end).map(ending)}
    </g>
  );
}

function FreeTextShape({ comment }: { comment: FreeText }) {
  const { shown } = use(ShownColors);
  const { rect, border } = comment;
  return (
    <>
      <path d={boxPath(rect)} />
      {border && (
        <path
          d={boxPath(inflate(rect, -border.width / 2))}
          {...strokeOf(border)}
          stroke={shown(border.color)}
          fill="none"
        />
      )}
      <RichTextSvg comment={comment} />
    </>
  );
}

function callout(comment: Callout) {
  const { width, tip, tipStyle, frameStyle } = comment;
  const leader = calloutLeader(comment);
  const stroked = frameStyle === 'cloudy' ? { width } : comment;
  const beforeTip = leader?.at(-2);
  return (
    <>
      {leader && beforeTip && (
        <g {...strokeOf({ width })} {...ROUND} fill="none">
          <path d={pathOf(leader)} />
          {calloutTipShapes(beforeTip, tip, width, tipStyle).map(ending)}
        </g>
      )}
      <path d={OUTLINES.calloutFrame(comment)} {...(frameStyle !== 'none' && strokeOf(stroked))} />
      <RichTextSvg comment={comment} />
    </>
  );
}
