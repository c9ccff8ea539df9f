// All that the pages draw, and with what: forms, patterns, soft masks, letters drawn by themselves, and comments.

import { joinBytes } from '../../../shared/joinBytes';
import { findInlineImageData } from '../../content/inlineImage';
import { type ContentOp, isDict, isName, isNumber, isString, type Operand } from '../../content/operands';
import { pageContentStreams } from '../../content/pageContent';
import { parseContent } from '../../content/parseContent';
import { appearancesOn } from '../../content/resources';
import {
  asDict,
  asStream,
  dictAt,
  dictOf,
  entriesOf,
  flagAt,
  inheritedAt,
  listAt,
  nameAt,
  numberAt,
  objectAt,
  pdfName,
} from '../../pdf/objects';
import type { PDFDict, PDFDocument, PDFObject, PDFStream } from '../../pdf/pdflib';
import { readableBytes } from '../../pdf/streamBytes';

/** What is painted with. A space that content names without resources is a name here too. */
export interface Ink {
  readonly space: PDFObject | undefined;
  readonly pattern?: PDFObject | undefined;
}

export interface DrawingState {
  readonly fill: Ink;
  readonly stroke: Ink;
  readonly font: PDFDict | undefined;
  /** Of `Tr`: 3 is text that nobody sees. */
  readonly textMode: number;
  readonly overprint: { readonly fill: boolean; readonly stroke: boolean; readonly mode: number };
}

export interface Place {
  /** From 0: the first that draws it. */
  readonly page: number;
  /** That of the page, or of the form, pattern or font that is drawn. */
  readonly holder: PDFDict;
  readonly resources: PDFDict | undefined;
  /** Whether it is the appearance of a comment or a field. */
  readonly isAnnotation: boolean;
}

/** Is told what is drawn. What is drawn in the same way several times is told once. */
export interface Listener {
  /** Before it takes effect. */
  operation?(operation: ContentOp, state: DrawingState, place: Place): void;
  paint?(ink: Ink, isStroke: boolean, state: DrawingState, place: Place): void;
  text?(codes: Uint8Array, state: DrawingState, place: Place): void;
  image?(image: PDFStream, state: DrawingState, place: Place): void;
  /** With its keys as they are written there. */
  inlineImage?(entries: ReadonlyMap<string, Operand>, state: DrawingState, place: Place): void;
  shading?(shading: PDFObject, state: DrawingState, place: Place): void;
  /** Graphics parameters that `gs` chooses. */
  parameters?(parameters: PDFDict, place: Place): void;
  /** A form, a pattern or the letters of a font, before what it draws. */
  content?(place: Place): void;
  /** A content that can't be decoded. */
  unreadable?(place: Place): void;
}

const BLACK: Ink = { space: pdfName('DeviceGray') };
const START: DrawingState = {
  fill: BLACK,
  stroke: BLACK,
  font: undefined,
  textMode: 0,
  overprint: { fill: false, stroke: false, mode: 0 },
};

const DEVICE_INKS: Readonly<Record<string, Ink>> = {
  g: BLACK,
  rg: { space: pdfName('DeviceRGB') },
  k: { space: pdfName('DeviceCMYK') },
};
const FILLS = new Set(['f', 'F', 'f*', 'B', 'B*', 'b', 'b*']);
const STROKES = new Set(['S', 's', 'B', 'B*', 'b', 'b*']);
const TEXTS = new Set(['Tj', 'TJ', "'", '"']);
const FILLED_TEXT = [0, 2, 4, 6];
const STROKED_TEXT = [1, 2, 5, 6];
const MAX_DEPTH = 30;

export function walkDrawings(doc: PDFDocument, listeners: readonly Listener[]) {
  const numbers = new Map<unknown, number>();
  const numberOf = (object: unknown) => {
    if (!numbers.has(object)) numbers.set(object, numbers.size);
    return numbers.get(object);
  };
  const walked = new Set<string>();
  const told = <Name extends keyof Listener>(name: Name) => listeners.filter(listener => listener[name]);
  const onOperation = told('operation');

  /** Whether it is new, drawn in this way. */
  function isNew({ holder, resources }: Place, { fill, stroke, font, textMode, overprint }: DrawingState) {
    const parts = [holder, resources, fill.space, fill.pattern, stroke.space, stroke.pattern, font];
    const key = [...parts.map(numberOf), textMode, Object.values(overprint)].join(' ');
    return !walked.has(key) && walked.add(key);
  }

  function drawContent(streams: readonly PDFStream[], place: Place, state: DrawingState, depth: number) {
    if (depth > MAX_DEPTH || !isNew(place, state)) return;
    for (const listener of listeners) listener.content?.(place);
    const parts = streams.flatMap(stream => {
      const bytes = readableBytes(stream);
      if (!bytes) for (const listener of listeners) listener.unreadable?.(place);
      return bytes ? [bytes, Uint8Array.of(10)] : [];
    });
    run(joinBytes(parts), place, state, depth);
  }

  /** A form, a tiling pattern or a group of a soft mask. */
  const drawForm = (form: PDFStream, place: Place, state: DrawingState, depth: number) =>
    drawContent([form], inside(form.dict, place), state, depth + 1);

  const inside = (holder: PDFDict, place: Place): Place => ({
    ...place,
    holder,
    resources: dictAt(holder, 'Resources') ?? place.resources,
  });

  function run(bytes: Uint8Array, place: Place, first: DrawingState, depth: number) {
    const { resources } = place;
    const named = (kind: string, name: Operand | undefined) =>
      isName(name) ? objectAt(dictAt(resources, kind), name.v) : undefined;
    const saved: DrawingState[] = [];
    let state = first;

    function paint(ink: Ink, isStroke: boolean) {
      for (const listener of listeners) listener.paint?.(ink, isStroke, state, place);
      const pattern = dictOf(ink.pattern);
      const shading = objectAt(pattern, 'Shading');
      if (shading) for (const listener of listeners) listener.shading?.(shading, state, place);
      const tiling = asStream(ink.pattern);
      if (tiling) drawForm(tiling, place, START, depth);
    }

    function showText(operands: readonly Operand[]) {
      const strings = operands.flat().filter(isString);
      for (const { v } of strings) for (const listener of listeners) listener.text?.(v, state, place);
      if (FILLED_TEXT.includes(state.textMode)) paint(state.fill, false);
      if (STROKED_TEXT.includes(state.textMode)) paint(state.stroke, true);
      const letters = dictAt(state.font, 'CharProcs');
      if (state.font && letters) {
        const streams = entriesOf(letters).flatMap(([, letter]) => asStream(letter) ?? []);
        drawContent(streams, inside(state.font, place), state, depth + 1);
      }
    }

    function drawObject(object: PDFStream) {
      if (nameAt(object.dict, 'Subtype') === 'Form') return drawForm(object, place, state, depth);
      for (const listener of listeners) listener.image?.(object, state, place);
      if (flagAt(object.dict, 'ImageMask')) paint(state.fill, false);
    }

    function takeParameters(parameters: PDFDict) {
      for (const listener of listeners) listener.parameters?.(parameters, place);
      const font = asDict(listAt(parameters, 'Font')?.[0]);
      const stroke = flagAt(parameters, 'OP') ?? state.overprint.stroke;
      const fill = flagAt(parameters, 'op') ?? flagAt(parameters, 'OP') ?? state.overprint.fill;
      const mode = numberAt(parameters, 'OPM') ?? state.overprint.mode;
      state = { ...state, font: font ?? state.font, overprint: { fill, stroke, mode } };
      const mask = asStream(objectAt(dictAt(parameters, 'SMask'), 'G'));
      if (mask) drawForm(mask, place, START, depth);
    }

    for (const operation of parseContent(bytes)) {
      const { op, args } = operation;
      for (const listener of onOperation) listener.operation?.(operation, state, place);
      const lower = op.toLowerCase();
      const ink = lower === op ? 'fill' : 'stroke';
      if (op === 'q') saved.push(state);
      else if (op === 'Q') state = saved.pop() ?? state;
      else if (TEXTS.has(op)) showText(args);
      else if (op === 'Tf') state = { ...state, font: asDict(named('Font', args[0])) };
      else if (op === 'Tr') state = { ...state, textMode: isNumber(args[0]) ? args[0] : 0 };
      else if (DEVICE_INKS[lower]) state = { ...state, [ink]: DEVICE_INKS[lower] };
      else if (lower === 'cs') {
        const [name] = args;
        const space = named('ColorSpace', name) ?? (isName(name) ? pdfName(name.v) : undefined);
        state = { ...state, [ink]: { space } };
      } else if (lower === 'scn' && isName(args.at(-1))) {
        state = { ...state, [ink]: { ...state[ink], pattern: named('Pattern', args.at(-1)) } };
      } else if (op === 'gs') {
        const parameters = asDict(named('ExtGState', args[0]));
        if (parameters) takeParameters(parameters);
      } else if (op === 'sh') {
        const shading = named('Shading', args[0]);
        if (shading) for (const listener of listeners) listener.shading?.(shading, state, place);
      } else if (op === 'Do') {
        const object = asStream(named('XObject', args[0]));
        if (object) drawObject(object);
      } else if (op === 'BI') {
        const entries = inlineEntries(bytes.subarray(operation.start, operation.end));
        for (const listener of listeners) listener.inlineImage?.(entries, state, place);
        if (entries.get('IM') === true || entries.get('ImageMask') === true) paint(state.fill, false);
      } else {
        if (FILLS.has(op)) paint(state.fill, false);
        if (STROKES.has(op)) paint(state.stroke, true);
      }
    }
  }

  for (const [index, page] of doc.getPages().entries()) {
    const resources = asDict(inheritedAt(page.node, 'Resources'));
    const place = { page: index, holder: page.node, resources, isAnnotation: false };
    drawContent(pageContentStreams(page), place, START, 0);
    for (const look of appearancesOn(page)) drawForm(look, { ...place, isAnnotation: true }, START, 0);
  }
}

const asBytes = (text: string) => new TextEncoder().encode(text);

/** Of an inline image, up to its data. */
function inlineEntries(image: Uint8Array): ReadonlyMap<string, Operand> {
  const entries = image.subarray('BI'.length, findInlineImageData(image, 0) - 'ID '.length);
  const [operation] = parseContent(joinBytes([asBytes('<<'), entries, asBytes('>> d')]));
  const dict = operation?.args[0];
  return isDict(dict) ? dict.v : new Map();
}
