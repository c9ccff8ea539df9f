import { joinBytes } from '../../shared/joinBytes';
import { type ContentOp, isName, isNumber } from '../content/operands';
import { parseContent } from '../content/parseContent';
import { formatName, formatNumber } from '../content/writeContent';
import { dictAt, dictOf, objectAt } from '../pdf/objects';
import type { PDFDict } from '../pdf/pdflib';
import { latin1Bytes } from '../pdf/strings';
import { inlineImage } from '../redaction/drawings/inlineImage';
import { grayOf, LIGHT } from './light';
import { hasColors, hasInks, isColors, type Kind, paintOf, spaceAt, spaceOf } from './spaces';

/** What takes the place of an operation. */
export interface Change {
  start: number;
  end: number;
  text: string;
}

/** The colours in which shapes and text are filled, and their lines drawn. */
interface Paints {
  fill: Kind;
  stroke: Kind;
}

const DEVICES: Readonly<Record<string, Kind>> = { g: 'gray', rg: 'rgb', k: 'cmyk' };

/** The content without its colours, or null when it has none. */
export function grayContent(
  data: Uint8Array,
  resources: PDFDict | undefined,
  onKept?: () => void,
): Uint8Array<ArrayBuffer> | null {
  const changes = grayChanges(data, resources, onKept);
  return changes.length ? withChanges(data, changes) : null;
}

/** `onKept` is told of colours that stay: those of gradients, of inks of their own and of images within the content. */
export function grayChanges(data: Uint8Array, resources: PDFDict | undefined, onKept = () => {}): Change[] {
  const changes: Change[] = [];
  const saved: Paints[] = [];
  let paints: Paints = { fill: 'gray', stroke: 'gray' };

  const named = (kind: string, name: string) => dictOf(objectAt(dictAt(resources, kind), name));
  const tellOf = (space: Parameters<typeof hasColors>[0]) => hasColors(space) && onKept();

  function colored({ op, args, start, end }: ContentOp) {
    const lower = op.toLowerCase();
    const side = op === lower ? 'fill' : 'stroke';
    const replace = (text: string) => changes.push({ start, end, text });
    const name = args.find(isName)?.v;

    if (lower === 'cs') {
      const space = name === undefined ? undefined : spaceAt(name, resources);
      const kind = name === undefined ? 'other' : spaceOf(name, resources);
      if (isColors(kind)) replace(`/DeviceGray ${op}`);
      else if (hasInks(space)) onKept();
      paints = { ...paints, [side]: kind === 'other' ? paintOf(space) : kind };
      return;
    }
    const device = DEVICES[lower];
    if (device) paints = { ...paints, [side]: device };
    const kind = paints[side];
    if (name !== undefined) tellOf(objectAt(dictOf(objectAt(named('Pattern', name), 'Shading')), 'ColorSpace'));
    if (!isColors(kind)) return;
    const count = LIGHT[kind].count;
    // Some writers leave other operands before them.
    const values = args.filter(isNumber).slice(-count);
    if (values.length < count) return;
    const gray = formatNumber(grayOf(kind, values));
    if (device) replace(`${gray} ${side === 'fill' ? 'g' : 'G'}`);
    else replace([gray, name !== undefined && formatName(name), op].filter(Boolean).join(' '));
  }

  for (const operation of parseContent(data)) {
    const { op, args } = operation;
    if (op === 'q') saved.push(paints);
    else if (op === 'Q') paints = saved.pop() ?? paints;
    else if (/^(g|rg|k|cs|scn?|G|RG|K|CS|SCN?)$/.test(op)) colored(operation);
    else if (op === 'sh' && isName(args[0])) tellOf(objectAt(named('Shading', args[0].v), 'ColorSpace'));
    else if (op === 'BI' && resources) {
      const image = inlineImage(data, operation, resources);
      tellOf(objectAt(image?.dict, 'ColorSpace'));
    }
  }
  return changes;
}

/** A part of the data with the changes that begin in it. */
export function withChanges(
  data: Uint8Array,
  changes: readonly Change[],
  from = 0,
  to = data.length,
): Uint8Array<ArrayBuffer> {
  const parts: Uint8Array[] = [];
  let at = from;
  for (const { start, end, text } of changes) {
    if (end <= from || start >= to) continue;
    if (start >= from) parts.push(data.subarray(at, start), latin1Bytes(text));
    at = end;
  }
  if (at < to) parts.push(data.subarray(at, to));
  return joinBytes(parts);
}
