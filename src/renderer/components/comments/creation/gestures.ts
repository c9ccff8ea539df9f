import type { Tool } from '../../../state/tools';
import { drawInk } from './drawInk';
import { drawArea, drawBox, drawLine } from './drawShape';
import { eraseInkUnder } from './eraseInk';
import type { StartGesture } from './gesture';
import { hammerVertex } from './hammerVertex';
import { markText } from './markText';
import { placeStamp } from './placeStamp';
import { placeCallout, placeFreeText, placeNote } from './placeText';
import { traceShape } from './traceShape';

/** What the tools of the comment layer do from a press on. */
export const GESTURES: { readonly [Name in Tool]?: StartGesture } = {
  highlight: markText('highlight'),
  underline: markText('underline'),
  strikeout: markText('strikeout'),
  highlightArea: drawArea,
  note: placeNote,
  freetext: placeFreeText,
  callout: placeCallout,
  stamp: placeStamp,
  rectangle: drawBox('rectangle'),
  ellipse: drawBox('ellipse'),
  line: drawLine('line'),
  arrow: drawLine('arrow'),
  polygon: traceShape('polygon'),
  cloud: traceShape('cloud'),
  polyline: traceShape('polyline'),
  ink: drawInk,
  inkEraser: eraseInkUnder,
  vertexHammer: hammerVertex,
};

/** Tools whose points lie where the pointer is, and not on the grid. */
export const FREE_HAND: readonly Tool[] = [
  'ink',
  'highlight',
  'highlightArea',
  'underline',
  'strikeout',
  'inkEraser',
  'vertexHammer',
];
