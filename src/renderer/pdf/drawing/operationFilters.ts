// The engine turns a page into a list of operations, and can leave some of them out of a drawing.
import type { Rect } from '../../../core/geometry/geometry';
import { parseColor } from '../../../core/viewer/pixels/pixels';
import { isDarkInk } from '../../../core/viewer/pixels/readingColors';
import { OPS } from '../opening/engineLibrary';

export interface OperatorList {
  fnArray: readonly number[];
  argsArray: readonly (readonly unknown[] | null)[];
}

/** Whether the operation at an index is done. */
export type OperationFilter = (index: number, list: OperatorList) => boolean;

/** What an operation draws. A path that sets a clip counts as "other": all that follows needs it. */
type Kind = 'text' | 'image' | 'line' | 'other';

interface Paint {
  opacity: number;
  isDark: boolean;
}

interface GraphicsState {
  fill: Paint;
  stroke: Paint;
  /** A soft mask is in force. */
  masked: boolean;
  /** An enclosing group is drawn with transparency. */
  inTransparentGroup: boolean;
}

const BLACK: Paint = { opacity: 1, isDark: true };
const INITIAL: GraphicsState = { fill: BLACK, stroke: BLACK, masked: false, inTransparentGroup: false };

const TEXT = new Set([OPS.showText, OPS.showSpacedText, OPS.nextLineShowText, OPS.nextLineSetSpacingShowText]);
const IMAGES = new Set([
  OPS.paintImageXObject,
  OPS.paintImageXObjectRepeat,
  OPS.paintInlineImageXObject,
  OPS.paintInlineImageXObjectGroup,
  OPS.paintImageMaskXObject,
  OPS.paintImageMaskXObjectGroup,
  OPS.paintImageMaskXObjectRepeat,
  OPS.shadingFill,
]);
/** Operations that fill, but are no path of the page that could set a clip. */
const OTHER_FILLS = new Set([OPS.rawFillPath, OPS.paintSolidColorImageMask]);
const BOTH = [OPS.fillStroke, OPS.eoFillStroke, OPS.closeFillStroke, OPS.closeEOFillStroke];
const FILLS = new Set([OPS.fill, OPS.eoFill, ...BOTH, ...OTHER_FILLS]);
const STROKES = new Set([OPS.stroke, OPS.closeStroke, ...BOTH]);

function nextState(state: GraphicsState, stack: GraphicsState[], operation: number, first: unknown): GraphicsState {
  const painted = (side: 'fill' | 'stroke', isDark: boolean) => ({ ...state, [side]: { ...state[side], isDark } });
  const isDarkColor = () => {
    const color = parseColor(String(first));
    return !!color && isDarkInk(...color);
  };
  switch (operation) {
    case OPS.save:
    case OPS.paintFormXObjectBegin:
      stack.push(state);
      return state;
    case OPS.beginGroup:
      stack.push(state);
      return { ...state, inTransparentGroup: state.inTransparentGroup || state.masked || state.fill.opacity < 1 };
    case OPS.beginAnnotation:
      stack.splice(0, stack.length, INITIAL);
      return INITIAL;
    case OPS.restore:
    case OPS.paintFormXObjectEnd:
    case OPS.endGroup:
    case OPS.endAnnotation:
      return stack.pop() ?? state;
    case OPS.setFillRGBColor:
      return painted('fill', isDarkColor());
    case OPS.setStrokeRGBColor:
      return painted('stroke', isDarkColor());
    case OPS.setFillColorN:
    case OPS.setFillTransparent:
      return painted('fill', false);
    case OPS.setStrokeColorN:
    case OPS.setStrokeTransparent:
      return painted('stroke', false);
    case OPS.setGState: {
      const {
        ca = state.fill.opacity,
        CA = state.stroke.opacity,
        SMask = state.masked,
      } = Object.fromEntries(first as []);
      return {
        ...state,
        fill: { ...state.fill, opacity: ca },
        stroke: { ...state.stroke, opacity: CA },
        masked: !!SMask,
      };
    }
    default:
      return state;
  }
}

/**
 * Asks once for each operation, in their order. The engine asks again for one at which it had to wait, so the answers
 * are remembered.
 */
function inOrder(keeps: (operation: number, first: unknown, second: unknown) => boolean): OperationFilter {
  const answers: boolean[] = [];
  return (index, { fnArray, argsArray }) => {
    while (answers.length <= Math.min(index, fnArray.length - 1)) {
      const [first, second] = argsArray[answers.length] ?? [];
      answers.push(keeps(fnArray[answers.length] as number, first, second));
    }
    return answers[index] ?? true;
  };
}

/** Follows the graphics state through the list. */
function filterOf(keeps: (kind: Kind, paints: readonly Paint[], state: GraphicsState) => boolean): OperationFilter {
  const stack: GraphicsState[] = [];
  let state = INITIAL;
  let clipIsPending = false;

  return inOrder((listed, first) => {
    const operation = listed === OPS.constructPath ? (first as number) : listed;
    state = nextState(state, stack, operation, first);
    if (TEXT.has(operation)) return keeps('text', [state.fill, state.stroke], state);
    if (IMAGES.has(operation)) return keeps('image', [], state);

    const paints = [...(FILLS.has(operation) ? [state.fill] : []), ...(STROKES.has(operation) ? [state.stroke] : [])];
    const endsPath = operation === OPS.endPath || (paints.length > 0 && !OTHER_FILLS.has(operation));
    const setsClip = endsPath && clipIsPending;
    clipIsPending = operation === OPS.clip || operation === OPS.eoClip || (clipIsPending && !endsPath);
    return keeps(paints.length && !setsClip ? 'line' : 'other', paints, state);
  });
}

/** Operations that say to which layer an annotation belongs, and stand around it. */
const LAYER_MARKS = new Set([OPS.beginMarkedContent, OPS.beginMarkedContentProps, OPS.endMarkedContent]);

/** By its `objectId`, and its rectangle on the page. */
export type AnnotationChoice = (annotationId: string, rect: Rect | null) => boolean;

/** The annotations for which `keeps` says so, and what is the page's own. */
export function annotationFilter(keeps: AnnotationChoice, keepsPage = true): OperationFilter {
  let isKept = keepsPage;
  return inOrder((operation, first, second) => {
    if (operation === OPS.beginAnnotation) isKept = keeps(String(first), second as Rect | null);
    const answer = isKept || LAYER_MARKS.has(operation);
    if (operation === OPS.endAnnotation) isKept = keepsPage;
    return answer;
  });
}

/** All text, whose colour is judged later on its pixels; with `lines` also the paths of dark ink. */
export const inkLayerFilter = (lines: boolean) =>
  filterOf((kind, paints) => (kind === 'line' ? lines && paints.some(paint => paint.isDark) : kind !== 'image'));

/** `transparentSeen` tells, once the page is drawn, whether any of the layer's text or lines lets something through. */
export function layerFilter(layer: 'text' | 'lines' | 'noText' | 'noLines', transparentOnly = false) {
  const own: Kind = layer === 'text' || layer === 'noText' ? 'text' : 'line';
  const filter: OperationFilter & { transparentSeen?: boolean } = filterOf((kind, paints, state) => {
    if (layer === 'noText' || layer === 'noLines') return kind !== own;
    if (kind !== own) return kind === 'other';
    const isTransparent = state.masked || state.inTransparentGroup || paints.some(paint => paint.opacity < 1);
    filter.transparentSeen ||= isTransparent;
    return isTransparent || !transparentOnly;
  });
  return filter;
}
