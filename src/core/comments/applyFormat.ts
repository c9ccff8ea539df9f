// The look of a comment, as the ribbon shows and changes it.
import { compact } from '../../shared/compact';
import type { Rgb } from '../geometry/color';
import type { Annotation, CommentFont, CommentTextStyle } from './annotation';
import { type CommentFormat, defaultFill, defaultOpacityFor, FILL_KINDS } from './commentFormat';
import { restyleAnnotation } from './shape/changeShape';
import { lineEndsOf } from './shape/lineEnds';
import { commentLineHeight, fitFrame } from './text/textFrame';

/** What is off is absent. */
const onlyOn = <Fields extends object>(fields: Fields) =>
  Object.fromEntries(Object.entries(fields).filter(([, value]) => value !== undefined && value !== false)) as Fields;

const unless = <Value, Usual extends Value>(value: Value, usual: Usual) =>
  value === usual ? undefined : (value as Exclude<Value, Usual>);

function withTextStyle(comment: Annotation, style: CommentTextStyle): Annotation {
  if (comment.kind !== 'freetext' && comment.kind !== 'callout') return comment;
  const text = onlyOn(style);
  const styled = { ...comment, text: Object.keys(text).length ? text : undefined };
  return commentLineHeight(comment.text) === commentLineHeight(style) ? styled : fitFrame(styled);
}

/** What only some kinds have. */
function withOwnFormat(comment: Annotation, change: Partial<CommentFormat>): Annotation {
  switch (comment.kind) {
    case 'note':
      return { ...comment, icon: change.noteIcon ?? comment.icon };
    case 'freetext':
      return { ...comment, border: change.textBorder === undefined ? comment.border : change.textBorder };
    case 'cloud':
      return { ...comment, intensity: change.intensity ? unless(change.intensity, 1) : comment.intensity };
    case 'rectangle':
    case 'ellipse':
      return { ...comment, cloudy: change.cloudBorder === undefined ? comment.cloudy : unless(change.cloudBorder, 0) };
    case 'callout': {
      const { calloutTip, calloutFrame, calloutKnee } = change;
      return {
        ...comment,
        tipStyle: calloutTip ?? comment.tipStyle,
        frameStyle: calloutFrame ? unless(calloutFrame, 'solid') : comment.frameStyle,
        knee: calloutKnee === undefined ? comment.knee : unless(calloutKnee, false),
      };
    }
    case 'line':
    case 'arrow': {
      const [start, end] = lineEndsOf(comment);
      const { lineStart = start, lineEnd = end } = change;
      return lineStart === start && lineEnd === end ? comment : { ...comment, ends: [lineStart, lineEnd] };
    }
    default:
      return comment;
  }
}

const isSame = (a: unknown, b: unknown) => JSON.stringify(a) === JSON.stringify(b);

/** Only with another font is the frame fitted anew: that of another program may have room. */
function withFont(comment: Annotation, { fontSize, commentFont }: Partial<CommentFormat>) {
  if (comment.kind !== 'freetext' && comment.kind !== 'callout') return comment;
  const font = commentFont && (onlyOn(commentFont) as CommentFont);
  return restyleAnnotation(comment, {
    ...(fontSize !== comment.fontSize && { fontSize }),
    ...(!isSame(font, comment.font) && { font }),
  });
}

function withFill(comment: Annotation, fill: Rgb | null): Annotation {
  const { kind } = comment;
  if (!FILL_KINDS.includes(kind)) return comment;
  return { ...comment, fill: isSame(fill, defaultFill(kind)) ? undefined : fill } as Annotation;
}

/** The comment in another look. What its kind does not have is left out; a comment that stays as it is comes back. */
export function applyFormat(comment: Annotation, change: Partial<CommentFormat>): Annotation {
  const { color, width, textStyle, dash } = change;
  let changed = withFont(restyleAnnotation(comment, { color, width }), change);
  if (textStyle) changed = withTextStyle(changed, textStyle);
  if (dash && 'width' in changed) changed = { ...changed, dash: unless(dash, 'solid') };
  if ('fill' in change) changed = withFill(changed, change.fill ?? null);
  if ('opacity' in change) changed = { ...changed, opacity: change.opacity ?? defaultOpacityFor(changed.kind) };
  changed = compact(withOwnFormat(changed, change));
  return isSame(changed, comment) ? comment : changed;
}
