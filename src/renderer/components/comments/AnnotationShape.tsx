/*
 * Draws comments as SVG from their geometry. For kinds other than highlights, `AnnotationShape`
 * sets opacity, colour and fill on a group, and `shapeOf` picks the elements by kind. These take
 * the line colour as `currentColor` and inherit the fill unless they set their own, so a new kind
 * has to set `none` where it must stay open. Points and arcs come from the core shape code and are
 * turned into path data here.
 */
import { memo, type ReactNode, use } from 'react';
import type {
  Annotation,
  BoxShape,
  Callout,
  Caret,
  FreeText,
  Ink,
  Line,
  TextMark,
} from '../../../core/comments/annotation';
import type { DashStyle } from '../../../core/comments/commentFormat';
import { annotationBounds } from '../../../core/comments/shape/bounds';
import { calloutLeader } from '../../../core/comments/shape/callout';
import { cloudArcs, cloudyOutline } from '../../../core/comments/shape/clouds';
import { fillOf } from '../../../core/comments/shape/fill';
import {
  calloutTipShapes,
  type EndingShape,
  lineEndingShapes,
  lineEndsOf,
} from '../../../core/comments/shape/lineEnds';
import { inflate, type Point, type Rect, rectCorners } from '../../../core/geometry/geometry';
import { localFrame } from '../../../core/geometry/viewGeometry';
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
      // One element for each quad, as each has its own matrix.
      return comment.quads.map(quad => textLine(comment, quad));
    case 'caret':
      return <path d={caretPath(comment)} fill="currentColor" />;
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
      // The arcs of a cloudy outline meet in round joins; a plain rectangle keeps the pointed
      // corners that SVG gives by default.
      return <path d={boxShapePath(comment)} {...strokeOf(comment)} strokeLinejoin={comment.cloudy && 'round'} />;
    case 'ink':
      // All strokes share one path. Its own `none` overrides the group's fill, which would
      // otherwise paint the area between the ends of a stroke.
      return <path d={comment.strokes.map(strokePath).join('')} {...strokeOf(comment)} {...ROUND} fill="none" />;
    case 'polygon':
    case 'polyline':
      // The second argument closes the path, which a polyline must not be.
      return <path d={pathOf(comment.points, comment.kind === 'polygon')} {...strokeOf(comment)} {...ROUND} />;
    case 'cloud': {
      const { points, width, intensity } = comment;
      return <path d={cloudPath(cloudArcs(points, width, intensity))} {...strokeOf(comment)} {...ROUND} />;
    }
  }
}

const ROUND = { strokeLinecap: 'round', strokeLinejoin: 'round' } as const;

/**
 * An empty dash pattern joins to an empty string, and `undefined` then leaves the attribute out:
 * the line is solid.
 */
const strokeOf = ({ width, dash }: { width: number; dash?: DashStyle }) => ({
  stroke: 'currentColor',
  strokeWidth: width,
  strokeDasharray: dashPattern(dash, width).join(' ') || undefined,
});

/** It runs along the text. */
function textLine({ kind, squiggly, rotation }: TextMark, quad: Rect) {
  const { matrix, width, height } = localFrame(quad, rotation ?? 0);
  // A share of the text's height, measured from the edge where the local frame begins: in a quad
  // 12 high, an underline lies at 1.44 and a strikeout at 5.64.
  const y = (kind === 'underline' ? 0.12 : 0.47) * height;
  const step = Math.max(1.5, height / 6);
  // The zigzag of a squiggly line: every other corner is half a step off. With a height of 12 and
  // a width of 9, the step is 2 and there are 5 corners, at 0, 2, 4, 6 and 8, so the line doesn't
  // run past the quad.
  const corners = Array.from(
    { length: Math.floor(width / step) + 1 },
    (_, at): Point => [at * step, y + (at % 2) * (step / 2)],
  );
  return (
    <path
      key={String(quad)}
      transform={`matrix(${matrix})`}
      d={squiggly ? pathOf(corners) : `M0 ${y}H${width}`}
      {...strokeOf({ width: Math.max(0.8, height / 14) })}
      fill="none"
    />
  );
}

/**
 * A closed figure of four points: two corners on one side, the tip on the other above `at`, and a
 * notch between the corners at 0.35 of the height. With bounds 0, 0, 10, 20 and `at` at 5, the tip
 * is (5, 20) and the notch (5, 7).
 */
function caretPath(comment: Caret) {
  const [x1, y1, x2, y2] = annotationBounds(comment);
  const [x] = comment.at;
  return pathOf(
    [
      [x1, y1],
      [x, y2],
      [x2, y1],
      [x, y1 + 0.35 * (y2 - y1)],
    ],
    true,
  );
}

/** A stroke of one point is a dot. */
const strokePath = (points: Ink['strokes'][number]) => pathOf(points.length === 1 ? [...points, ...points] : points);

/** The outer edge of its line lies on its frame. */
function boxShapePath({ kind, rect, width, cloudy }: BoxShape) {
  if (cloudy) return cloudPath(cloudArcs(cloudyOutline(kind, rect, width, cloudy), width, cloudy));
  // A stroke covers half its width on each side of its path: with a width of 4, the path runs 2
  // inside `rect`.
  return (kind === 'ellipse' ? ellipsePath : boxPath)(inflate(rect, -width / 2));
}

/**
 * The group around it may be dashed, and its dashes would be inherited: `none` keeps the ending
 * solid.
 */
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
  // `lineEndingShapes` gets the far end first and the end it draws at second, which is why the
  // points are swapped for the start.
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
  // The first path has no stroke and gives the whole `rect` the group's fill. The border lies over
  // it, in its own colour: `stroke` comes after the spread and so replaces `currentColor`. The
  // text is drawn last, on top of both.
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
  const { rect, width, tip, tipStyle, frameStyle } = comment;
  const leader = calloutLeader(comment);
  const frame = inflate(rect, -width / 2);
  // A cloudy frame gets the width alone and so loses the comment's dashes. With `none` the path
  // has no stroke, but it is still drawn for its fill.
  const isCloudy = frameStyle === 'cloudy';
  const outline = isCloudy ? cloudPath(cloudArcs(rectCorners(frame), width)) : boxPath(frame);
  // The leader's last point is the tip, and the one before it gives the direction of the ending.
  // Without a leader, or with fewer than two points, neither line nor ending is drawn.
  const beforeTip = leader?.at(-2);
  // The leader goes first, so that a filled frame covers it where they overlap, and the text goes
  // last.
  return (
    <>
      {leader && beforeTip && (
        <g {...strokeOf({ width })} {...ROUND} fill="none">
          <path d={pathOf(leader)} />
          {calloutTipShapes(beforeTip, tip, width, tipStyle).map(ending)}
        </g>
      )}
      <path d={outline} {...(frameStyle !== 'none' && strokeOf(isCloudy ? { width } : comment))} />
      <RichTextSvg comment={comment} />
    </>
  );
}
