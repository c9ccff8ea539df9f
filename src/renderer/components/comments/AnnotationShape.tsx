import { memo } from 'react';
import type { Annotation, TextMark } from '../../../core/comments/annotation';
import { hexOf } from '../../../core/document/color';
import { inflate, type Point, type Rect } from '../../../core/document/geometry';

/** A comment in page space, in points, as its appearance in the saved file. */
export const AnnotationShape = memo(({ comment }: { comment: Annotation }) => (
  // Of the whole: an arrow's head is no darker where it covers its shaft.
  <g
    opacity={comment.opacity}
    color={hexOf(comment.color)}
    strokeLinecap="round"
    strokeLinejoin="round"
    style={{ mixBlendMode: comment.kind === 'highlight' ? 'multiply' : undefined }}
  >
    {shapeOf(comment)}
  </g>
));

function shapeOf(comment: Annotation) {
  switch (comment.kind) {
    case 'highlight':
      return <path d={comment.quads.map(boxPath).join('')} fill="currentColor" />;
    case 'underline':
    case 'strikeout':
      return textLine(comment);
    case 'ink':
      return (
        <path
          d={comment.strokes.map(([first = [0, 0], ...points]) => pathOf([first, first, ...points])).join('')}
          {...strokeOf(comment)}
        />
      );
    case 'polygon':
    case 'polyline':
      return <path d={pathOf(comment.points, comment.kind === 'polygon')} {...strokeOf(comment)} />;
    case 'rectangle':
      return <path d={boxPath(inflate(comment.rect, -comment.width / 2))} {...strokeOf(comment)} />;
    case 'line':
    case 'arrow':
      return <path d={pathOf([comment.from, comment.to])} {...strokeOf(comment)} />;
    default:
      return null;
  }
}

const strokeOf = ({ width }: { width: number }) => ({ fill: 'none', stroke: 'currentColor', strokeWidth: width });

const pathOf = (points: readonly Point[], closed?: boolean) => `M${points.join('L')}${closed ? 'Z' : ''}`;

const boxPath = ([x1, y1, x2, y2]: Rect) => `M${x1} ${y1}H${x2}V${y2}H${x1}Z`;

function textLine({ kind, quads }: TextMark) {
  const lines = quads.map(([x1, y1, x2, y2]) => {
    const y = y1 + (kind === 'underline' ? 0.12 : 0.47) * (y2 - y1);
    const width = Math.max(0.8, (y2 - y1) / 14);
    return <path key={`${x1} ${y1}`} d={`M${x1} ${y}H${x2}`} strokeLinecap="butt" {...strokeOf({ width })} />;
  });
  return <>{lines}</>;
}
