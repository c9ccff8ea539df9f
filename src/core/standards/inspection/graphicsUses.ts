import { type ContentOp, isName, isNumber, isString, type Operand } from '../../content/operands';
import { isOperator } from '../../content/operators';
import { dictAt, objectAt, streamAt } from '../../pdf/objects';
import type { PDFDict, PDFStream } from '../../pdf/pdflib';
import { latin1 } from '../../pdf/strings';
import { hasLoneSign } from '../file/loneSigns';
import { hasBadHexString } from '../file/objectReader';
import type { DrawnContent, Listener } from './listener';
import { MIN_REAL } from './objects';
import { contentBytes } from './walkDrawings';

export type ContentFault =
  | 'damage'
  | 'operator'
  | 'intent'
  | 'hexString'
  | 'real'
  | 'tiny'
  | 'integer'
  | 'name'
  | 'nesting'
  | 'missing'
  | 'inherited'
  | 'sign'
  | 'mark'
  | 'inlineFilter'
  | 'interpolated';

export interface ContentUse {
  place: DrawnContent;
  streams: readonly PDFStream[];
  faults: Set<ContentFault>;
  /** The names of forms that are drawn within themselves here. */
  loops: Set<string>;
  /** Of the longest string. */
  longest: number;
  depth: number;
}

/** An image, a form or graphics parameters. */
export interface Use {
  dict: PDFDict;
  /** From 0: the first that draws with it. */
  page: number;
  image?: PDFStream;
}

export const INTENTS = ['RelativeColorimetric', 'AbsoluteColorimetric', 'Perceptual', 'Saturation'];
const INLINE_FILTERS =
  'ASCIIHexDecode AHx ASCII85Decode A85 FlateDecode Fl RunLengthDecode RL CCITTFaxDecode CCF DCTDecode DCT'.split(' ');

const MAX_DEPTH = 28;
export const MAX_REAL = 32767;
export const MAX_INTEGER = 2 ** 31 - 1;
const MAX_NAME = 127;

const isUsual = (size: number) => size <= MAX_REAL && (size >= MIN_REAL || size === 0);

/** Whether a mark names a layer, or other facts, that the resources don't have. */
export const hasLostProperties = ({ args: [, properties] }: ContentOp, resources: PDFDict | undefined) =>
  isName(properties) && !objectAt(dictAt(resources, 'Properties'), properties.v);

/** How the contents are written, and what they draw besides text and paths. */
export function createGraphicsUses() {
  const contents: ContentUse[] = [];
  const byPlace = new WeakMap<DrawnContent, ContentUse>();
  const images = new Map<PDFStream, Use>();
  const forms = new Map<PDFDict, Use>();
  const states = new Map<PDFDict, Use>();
  const cuts = new Map<PDFDict, Set<PDFDict>>();
  let current: ContentUse | undefined;
  const contentAt = (place: DrawnContent) => {
    if (current?.place !== place) current = byPlace.get(place);
    return current;
  };

  function addImage(image: PDFStream | undefined, page: number) {
    if (!image || images.has(image)) return;
    images.set(image, { dict: image.dict, page, image });
    addImage(streamAt(image.dict, 'SMask'), page);
    addImage(streamAt(image.dict, 'Mask'), page);
  }

  let lastRead: { use: ContentUse; bytes: Uint8Array } | undefined;

  /** "40000.0" is no whole number for a reader. */
  function hasLargeReal({ start, end }: ContentOp, use: ContentUse): boolean {
    if (lastRead?.use !== use) lastRead = { use, bytes: contentBytes(use.streams) };
    const written = latin1(lastRead.bytes.subarray(start, end)).replace(/\((?:\\.|[^\\()])*\)/gs, '');
    return written.match(/\d+\.\d*/g)?.some(number => Number(number) > MAX_REAL) ?? false;
  }

  function lookAt(operand: Operand, operation: ContentOp, use: ContentUse) {
    if (isNumber(operand)) {
      const size = Math.abs(operand);
      if (size > MAX_REAL && (!Number.isInteger(operand) || hasLargeReal(operation, use))) use.faults.add('real');
      else if (size > MAX_INTEGER) use.faults.add('integer');
      else if (size > 0 && size < MIN_REAL) use.faults.add('tiny');
    } else if (isName(operand)) {
      if (operand.v.length > MAX_NAME) use.faults.add('name');
    } else if (Array.isArray(operand)) for (const item of operand) lookAt(item, operation, use);
    else if (isString(operand) && operand.v.length > use.longest) use.longest = operand.v.length;
  }

  return {
    contents,
    images,
    forms,
    /** Graphics parameters. */
    states,

    content(place, streams, bytes, isDamaged) {
      const use: ContentUse = { place, streams, faults: new Set(), loops: new Set(), longest: 0, depth: 0 };
      contents.push(use);
      byPlace.set(place, use);
      if (!forms.has(place.holder)) forms.set(place.holder, { dict: place.holder, page: place.page });
      if (isDamaged) use.faults.add('damage');
      if (hasBadHexString(bytes)) use.faults.add('hexString');
      if (hasLoneSign(bytes)) use.faults.add('sign');
    },
    operation(operation, _state, place) {
      const { op, args } = operation;
      const use = contentAt(place);
      if (!use) return;
      // Long documents have millions of them.
      for (const operand of args) {
        if (typeof operand !== 'number' || !isUsual(Math.abs(operand))) lookAt(operand, operation, use);
      }
      if (op === 'q' && ++use.depth > MAX_DEPTH) use.faults.add('nesting');
      else if (op === 'Q' && use.depth > 0) use.depth--;
      else if (op === 'ri' && !(isName(args[0]) && INTENTS.includes(args[0].v))) use.faults.add('intent');
      else if (op === 'BDC' && hasLostProperties(operation, place.resources)) use.faults.add('mark');
      else if (!isOperator(op)) use.faults.add('operator');
    },
    resource(_kind, _name, resource, place) {
      const isOwn = dictAt(place.holder, 'Resources') !== undefined;
      if (!resource) contentAt(place)?.faults.add('missing');
      else if (!isOwn) contentAt(place)?.faults.add('inherited');
    },
    loop(name, form, place) {
      // Without one of its forms, a circle is none any more.
      for (let { holder, outer } = place; holder !== form && outer; { holder, outer } = outer) {
        if (cuts.get(outer.holder)?.has(holder)) return;
      }
      cuts.set(place.holder, (cuts.get(place.holder) ?? new Set()).add(form));
      contentAt(place)?.loops.add(name);
    },
    image: (image, _state, { page }) => addImage(image, page),
    inlineImage(entries, _state, place) {
      const faults = contentAt(place)?.faults;
      const value = (short: string, long: string) => entries.get(short) ?? entries.get(long);
      const filters = [value('F', 'Filter') ?? []].flat();
      if (!filters.every(filter => isName(filter) && INLINE_FILTERS.includes(filter.v))) faults?.add('inlineFilter');
      if (value('I', 'Interpolate') === true) faults?.add('interpolated');
      const intent = entries.get('Intent');
      if (intent !== undefined && !(isName(intent) && INTENTS.includes(intent.v))) faults?.add('intent');
    },
    parameters(dict, { page }) {
      if (!states.has(dict)) states.set(dict, { dict, page });
    },
  } satisfies Listener & Record<string, unknown>;
}
