// All that the pages draw, and with what: forms, patterns, soft masks, letters drawn by themselves, and comments.

import { joinBytes } from '../../../shared/joinBytes';
import { createNumbering } from '../../../shared/numbering';
import { findInlineImageData } from '../../content/inlineImage';
import { isDict, isName, isNumber, isString, type Operand } from '../../content/operands';
import { pageContentStreams } from '../../content/pageContent';
import { parseContent } from '../../content/parseContent';
import { appearancesOn } from '../../content/resources';
import {
  asDict,
  asList,
  asStream,
  dictAt,
  flagAt,
  inheritedAt,
  listAt,
  nameAt,
  numberAt,
  objectAt,
  pdfName,
  streamAt,
} from '../../pdf/objects';
import type { PDFDict, PDFDocument, PDFObject, PDFStream } from '../../pdf/pdflib';
import { isIntact } from '../../pdf/streams/isIntact';
import { readableBytes } from '../../pdf/streams/streamBytes';
import { type GlyphNames, simpleFontGlyphNames } from '../../pdfFonts/encodings';
import { type Device, defaultSpace } from './deviceSpaces';
import { effectsOf } from './effectsOf';
import type { OnPage } from './inspection';
import type { DrawingState, DrawnContent, Listener, PaintColor } from './listener';

const BLACK: PaintColor = { space: pdfName('DeviceGray') };
const PATTERN: PaintColor = { space: pdfName('Pattern') };
const START: DrawingState = {
  fill: BLACK,
  stroke: BLACK,
  font: undefined,
  textMode: 0,
  overprint: { fill: false, stroke: false, mode: 0 },
  hasFixedColor: false,
};

/** Most operators change nothing that is asked here. */
const OPERATORS = {
  save: ['q'],
  restore: ['Q'],
  text: ['Tj', 'TJ', "'", '"'],
  font: ['Tf'],
  textMode: ['Tr'],
  gray: ['g', 'G'],
  rgb: ['rg', 'RG'],
  cmyk: ['k', 'K'],
  space: ['cs', 'CS'],
  color: ['scn', 'SCN'],
  parameters: ['gs'],
  fill: ['f', 'F', 'f*'],
  stroke: ['S', 's'],
  both: ['B', 'B*', 'b', 'b*'],
  object: ['Do'],
  shading: ['sh'],
  inlineImage: ['BI'],
  stencil: ['d1'],
};
const EFFECTS = effectsOf(OPERATORS);

const FILLED_TEXT = [0, 2, 4, 6];
const STROKED_TEXT = [1, 2, 5, 6];
const MAX_DEPTH = 30;
/** Forms that draw each other in ever new colours would never end. */
const MAX_BYTES = 2 ** 31;

export function walkDrawings(doc: PDFDocument, listeners: readonly Listener[], onPage?: OnPage) {
  const numberOf = createNumbering();
  const walked = new Set<string>();
  const letterNames = new Map<PDFDict, GlyphNames>();
  let bytesLeft = MAX_BYTES;
  const hearing = <Name extends keyof Listener>(name: Name) =>
    listeners.filter((listener): listener is Listener & Required<Pick<Listener, Name>> => name in listener);
  const hears = {
    operation: hearing('operation'),
    paint: hearing('paint'),
    text: hearing('text'),
    image: hearing('image'),
    inlineImage: hearing('inlineImage'),
    shading: hearing('shading'),
    parameters: hearing('parameters'),
    resource: hearing('resource'),
    loop: hearing('loop'),
    content: hearing('content'),
  };

  function drawContent(streams: readonly PDFStream[], place: DrawnContent, state: DrawingState, depth: number) {
    if (depth > MAX_DEPTH || bytesLeft < 0 || !isNew(streams, place, state)) return;
    let isDamaged = false;
    const bytes = contentBytes(streams, () => {
      isDamaged = true;
    });
    bytesLeft -= bytes.length;
    for (const listener of hears.content) listener.content(place, streams, bytes, isDamaged);
    run(bytes, place, state, depth);
  }

  /** Whether it was not drawn in this way before. */
  function isNew(streams: readonly PDFStream[], { holder, resources, blending }: DrawnContent, state: DrawingState) {
    const { fill, stroke, font, textMode, overprint, hasFixedColor } = state;
    const parts = [
      holder,
      streams[0],
      resources,
      fill.space,
      fill.pattern,
      stroke.space,
      stroke.pattern,
      font,
      blending,
    ];
    const { fill: fills, stroke: strokes, mode } = overprint;
    const key = [...parts.map(numberOf), textMode, fills, strokes, mode, hasFixedColor].join(' ');
    return !walked.has(key) && walked.add(key);
  }

  const inside = (holder: PDFDict, place: DrawnContent): DrawnContent => ({
    ...place,
    holder,
    outer: place,
    resources: dictAt(holder, 'Resources') ?? place.resources,
    blending: blendingOf(holder) ?? place.blending,
  });

  /** A form, a tiling pattern or the group of a soft mask. */
  const drawForm = (form: PDFStream, place: DrawnContent, state: DrawingState, depth: number) =>
    drawContent([form], inside(form.dict, place), state, depth + 1);

  function run(bytes: Uint8Array, place: DrawnContent, first: DrawingState, depth: number) {
    const found = new Map<string, Map<string, PDFObject | undefined>>();
    const saved: DrawingState[] = [];
    const inkOf = (device: Device): PaintColor => ({ space: defaultSpace(device, place.resources) ?? pdfName(device) });
    const [gray, rgb, cmyk] = [inkOf('DeviceGray'), inkOf('DeviceRGB'), inkOf('DeviceCMYK')];
    const ownSpaces = new Map([
      ['DeviceGray', gray],
      ['DeviceRGB', rgb],
      ['DeviceCMYK', cmyk],
      ['Pattern', PATTERN],
    ]);
    let state = first === START ? { ...START, fill: gray, stroke: gray } : first;
    let [lastFill, lastStroke]: (DrawingState | undefined)[] = [];

    function named(kind: string, operand: Operand | undefined) {
      if (!isName(operand)) return undefined;
      const name = operand.v;
      const known = found.get(kind) ?? new Map<string, PDFObject | undefined>();
      found.set(kind, known);
      if (!known.has(name)) {
        const resource = objectAt(dictAt(place.resources, kind), name);
        known.set(name, resource);
        for (const listener of hears.resource) listener.resource(kind, name, resource, place);
      }
      return known.get(name);
    }

    function fill() {
      if (state.fill === lastFill?.fill && state.overprint === lastFill.overprint) return;
      lastFill = state;
      paint(state.fill, false);
    }

    function stroke() {
      if (state.stroke === lastStroke?.stroke && state.overprint === lastStroke.overprint) return;
      lastStroke = state;
      paint(state.stroke, true);
    }

    function paint(ink: PaintColor, isStroke: boolean) {
      for (const listener of hears.paint) listener.paint(ink, isStroke, state, place);
      if (!ink.pattern) return;
      const tiling = asStream(ink.pattern);
      if (tiling) return drawForm(tiling, place, startOfTiling(tiling, ink), depth);
      const pattern = asDict(ink.pattern);
      const [shading, parameters] = [objectAt(pattern, 'Shading'), dictAt(pattern, 'ExtGState')];
      if (shading) for (const listener of hears.shading) listener.shading(shading, state, place);
      if (parameters) for (const listener of hears.parameters) listener.parameters(parameters, place);
    }

    function showText(operands: readonly Operand[]) {
      const { font, textMode } = state;
      const isDrawn = nameAt(font, 'Subtype') === 'Type3';
      const last = operands.at(-1);
      for (const piece of Array.isArray(last) ? last : [last]) {
        if (!isString(piece)) continue;
        for (const listener of hears.text) listener.text(piece.v, state, place);
        if (font && isDrawn) drawLetters(font, piece.v);
      }
      if (FILLED_TEXT.includes(textMode)) fill();
      if (STROKED_TEXT.includes(textMode)) stroke();
    }

    function drawLetters(font: PDFDict, codes: Uint8Array) {
      const names = letterNames.get(font) ?? simpleFontGlyphNames(font);
      letterNames.set(font, names);
      const letters = dictAt(font, 'CharProcs');
      for (const code of new Set(codes)) {
        const letter = asStream(objectAt(letters, names[code] ?? '.notdef'));
        if (letter) drawContent([letter], inside(font, place), state, depth + 1);
      }
    }

    function drawObject(object: PDFStream) {
      if (nameAt(object.dict, 'Subtype') === 'Form') return drawForm(object, place, state, depth);
      for (const listener of hears.image) listener.image(object, state, place);
      if (flagAt(object.dict, 'ImageMask')) fill();
    }

    function takeParameters(parameters: PDFDict) {
      for (const listener of hears.parameters) listener.parameters(parameters, place);
      const font = asDict(listAt(parameters, 'Font')?.[0]) ?? state.font;
      const { fill, stroke, mode } = state.overprint;
      const overprint = {
        stroke: flagAt(parameters, 'OP') ?? stroke,
        fill: flagAt(parameters, 'op') ?? flagAt(parameters, 'OP') ?? fill,
        mode: numberAt(parameters, 'OPM') ?? mode,
      };
      state = { ...state, font, overprint };
      const mask = streamAt(dictAt(parameters, 'SMask'), 'G');
      if (mask) drawForm(mask, place, START, depth);
    }

    function choose(isStroke: boolean, ink: PaintColor) {
      if (state.hasFixedColor || ink === (isStroke ? state.stroke : state.fill)) return;
      state = isStroke ? { ...state, stroke: ink } : { ...state, fill: ink };
    }

    for (const operation of parseContent(bytes)) {
      const { op, args } = operation;
      // Millions of times: a loop by index makes nothing.
      for (let index = 0; index < hears.operation.length; index++)
        hears.operation[index]?.operation(operation, state, place);
      const effect = EFFECTS.get(op);
      if (!effect) continue;
      const isStroke = op < 'a';
      switch (effect) {
        case 'text':
          showText(args);
          break;
        case 'save':
          saved.push(state);
          break;
        case 'restore':
          state = saved.pop() ?? state;
          break;
        case 'font': {
          const font = asDict(named('Font', args[0]));
          if (font !== state.font) state = { ...state, font };
          break;
        }
        case 'textMode':
          state = { ...state, textMode: isNumber(args[0]) ? args[0] : 0 };
          break;
        case 'gray':
          choose(isStroke, gray);
          break;
        case 'rgb':
          choose(isStroke, rgb);
          break;
        case 'cmyk':
          choose(isStroke, cmyk);
          break;
        case 'space': {
          const [name] = args;
          const own = isName(name) ? ownSpaces.get(name.v) : undefined;
          choose(isStroke, own ?? { space: named('ColorSpace', name) });
          break;
        }
        case 'color':
          if (isName(args.at(-1))) {
            const { space } = isStroke ? state.stroke : state.fill;
            choose(isStroke, { space, pattern: named('Pattern', args.at(-1)) });
          }
          break;
        case 'parameters': {
          const parameters = asDict(named('ExtGState', args[0]));
          if (parameters) takeParameters(parameters);
          break;
        }
        case 'fill':
          fill();
          break;
        case 'stroke':
          stroke();
          break;
        case 'both':
          fill();
          stroke();
          break;
        case 'object': {
          const object = asStream(named('XObject', args[0]));
          if (!object) break;
          if (isWithin(object.dict, place) && isName(args[0]))
            for (const listener of hears.loop) listener.loop(args[0].v, object.dict, place);
          drawObject(object);
          break;
        }
        case 'shading': {
          const shading = named('Shading', args[0]);
          if (shading) for (const listener of hears.shading) listener.shading(shading, state, place);
          break;
        }
        case 'inlineImage': {
          const entries = inlineEntries(bytes.subarray(operation.start, operation.end));
          for (const listener of hears.inlineImage) listener.inlineImage(entries, state, place);
          if (entries.get('IM') === true || entries.get('ImageMask') === true) fill();
          break;
        }
        case 'stencil':
          state = { ...state, hasFixedColor: true };
      }
    }
  }

  const pages = doc.getPages();
  for (const [index, page] of pages.entries()) {
    onPage?.(index, pages.length);
    const resources = asDict(inheritedAt(page.node, 'Resources'));
    const place = { page: index, holder: page.node, resources, isAnnotation: false, blending: blendingOf(page.node) };
    drawContent(pageContentStreams(page), place, START, 0);
    for (const look of appearancesOn(page)) drawForm(look, { ...place, isAnnotation: true }, START, 0);
  }
}

const isWithin = (form: PDFDict, { holder, outer }: DrawnContent): boolean =>
  holder === form || (outer !== undefined && isWithin(form, outer));

const LINE_FEED = Uint8Array.of(10);

/** What several streams draw together. */
export function contentBytes(streams: readonly PDFStream[], onDamage?: () => void): Uint8Array {
  const parts = streams.flatMap(stream => {
    const bytes = readableBytes(stream);
    if (onDamage && !(bytes && isIntact(stream, bytes))) onDamage();
    return bytes ?? [];
  });
  const [only] = parts;
  return only && parts.length === 1 ? only : joinBytes(parts.flatMap(part => [part, LINE_FEED]));
}

function blendingOf(holder: PDFDict) {
  const space = objectAt(dictAt(holder, 'Group'), 'CS');
  return asList(space) && space;
}

/** A pattern is drawn as its page begins; one without colours of its own in those that are chosen with it. */
function startOfTiling({ dict }: PDFStream, { space }: PaintColor): DrawingState {
  if (numberAt(dict, 'PaintType') !== 2) return START;
  const ink = { space: asList(space)?.[1] };
  return { ...START, fill: ink, stroke: ink, hasFixedColor: true };
}

const asBytes = (text: string) => new TextEncoder().encode(text);

/** Of an inline image, up to its data. */
function inlineEntries(image: Uint8Array): ReadonlyMap<string, Operand> {
  const entries = image.subarray('BI'.length, findInlineImageData(image, 0) - 'ID '.length);
  const [operation] = parseContent(joinBytes([asBytes('<<'), entries, asBytes('>> d')]));
  const dict = operation?.args[0];
  return isDict(dict) ? dict.v : new Map();
}
