import { type ContentOp, isDict, isName, type Operand } from '../../../content/operands';
import { parseContent } from '../../../content/parseContent';
import { addResource } from '../../../content/resources';
import { innerSpace } from '../../../content/spaces';
import { boxPath, formatExact, formatName, formatOperand } from '../../../content/writeContent';
import { IDENTITY } from '../../../geometry/geometry';
import { type Change, withChanges } from '../../../grayscale/grayContent';
import { asDict, dictAt, entryAt, nameAt, objectAt, streamAt } from '../../../pdf/objects';
import { rectOf } from '../../../pdf/pageBoxes';
import type { PDFDict, PDFStream } from '../../../pdf/pdflib';
import { readableBytes } from '../../../pdf/streams/streamBytes';
import { latin1 } from '../../../pdf/strings';
import { isGroup } from '../../inspection/veilUses';
import { bothVeils, NO_VEIL, type SoftMask, type Veil, veilAfter } from './veil';

/** Tells the veil of what follows, until its state ends. It never gets into a file. */
export const VEIL = 'OPdfVeil';

const MAX_DEPTH = 20;
/** Larger forms stay whole: many pages may draw them. */
const LONGEST_FORM = 1 << 18;

/** The kind of resource that an operator names. */
const KINDS: Readonly<Record<string, string>> = {
  Do: 'XObject',
  Tf: 'Font',
  cs: 'ColorSpace',
  CS: 'ColorSpace',
  scn: 'Pattern',
  SCN: 'Pattern',
  sh: 'Shading',
  gs: 'ExtGState',
  BDC: 'Properties',
  DP: 'Properties',
};

interface Around {
  resources: PDFDict | undefined;
  /** Of the group in which it is drawn. */
  group: Veil;
  veil: Veil;
  depth: number;
}

/**
 * Page content with what its forms draw in their place: only then can some of it move. `own` are the page's resources,
 * which get those of the forms, and `masks` gets all soft masks.
 */
export function spreadOut(data: Uint8Array, own: PDFDict, masks: SoftMask[]): Uint8Array {
  const known = new Map<PDFDict, Map<string, string>>();

  /** Under which name the page has it. */
  function nameFor(kind: string, name: string, resources: PDFDict | undefined): string {
    const list = dictAt(resources, kind);
    const object = entryAt(list, name);
    if (resources === own || !list || !object) return name;
    const names = known.get(list) ?? new Map<string, string>();
    known.set(list, names);
    const given = names.get(name) ?? addResource(own, kind, object, 'OPdfIn');
    names.set(name, given);
    return given;
  }

  function renamed({ op, args }: ContentOp, resources: PDFDict | undefined): string | undefined {
    const kind = KINDS[op];
    const at = op === 'Tf' ? 0 : args.length - 1;
    const name = args[at];
    if (!kind || !isName(name)) return undefined;
    const given = nameFor(kind, name.v, resources);
    if (given === name.v) return undefined;
    const operands = args.map((operand, index): Operand => (index === at ? { t: 'name', v: given } : operand));
    return [...operands.map(formatOperand), op].join(' ');
  }

  function inside(data: Uint8Array, { resources, group, veil, depth }: Around): Uint8Array {
    const changes: Change[] = [];
    const outer: Veil[] = [];
    let now = veil;
    let [marks, inText] = [0, false];
    for (const operation of parseContent(data)) {
      const { op, args, start, end } = operation;
      const replace = (text: string) => void changes.push({ start, end, text: ` ${text} ` });
      const name = args.at(-1);
      if (op === 'q') outer.push(now);
      else if (op === 'Q' && outer.length === 0) replace('');
      else if (op === 'Q') now = outer.pop() ?? now;
      else if (op === 'BT' || op === 'ET') inText = op === 'BT';
      else if (op === 'EMC') marks = Math.max(0, marks - 1);
      else if (op === 'BMC' || op === 'BDC') marks++;

      if (op === 'gs' && isName(name)) {
        now = veilAfter(asDict(objectAt(dictAt(resources, 'ExtGState'), name.v)), now);
        replace(`${renamed(operation, resources) ?? `${formatName(name.v)} gs`} ${written(bothVeils(group, now))}`);
        continue;
      }
      const form = op === 'Do' && isName(name) ? streamAt(dictAt(resources, 'XObject'), name.v) : undefined;
      const drawn = form && depth < MAX_DEPTH && spreadForm(form, { resources, group, veil: now, depth });
      // Its number leads to the form, which is not drawn as such any more.
      const isTagged = depth > 0 && op === 'BDC' && isDict(name) && name.v.has('MCID');
      const text = isTagged ? `${formatOperand(args[0] as Operand)} BMC` : (drawn ?? renamed(operation, resources));
      if (text) replace(text);
    }
    const rest = `${inText ? ' ET' : ''}${' EMC'.repeat(marks)}${' Q'.repeat(outer.length)}`;
    return withChanges(
      data,
      [...changes, { start: data.length, end: data.length + 1, text: rest }],
      0,
      data.length + 1,
    );
  }

  function spreadForm(form: PDFStream, around: Around): string | undefined {
    const { dict } = form;
    const data = nameAt(dict, 'Subtype') === 'Form' ? readableBytes(form, LONGEST_FORM) : undefined;
    const box = rectOf(objectAt(dict, 'BBox'));
    if (!data || !box) return undefined;
    const whole = bothVeils(around.group, around.veil);
    const [group, veil] = isGroup(dict) ? [whole, NO_VEIL] : [around.group, around.veil];
    const resources = dictAt(dict, 'Resources') ?? around.resources;
    const content = inside(data, { resources, group, veil, depth: around.depth + 1 });
    const matrix = innerSpace(dict, IDENTITY).map(formatExact).join(' ');
    const beginning = `q ${matrix} cm ${boxPath(box)} W n ${written(bothVeils(group, veil))}`;
    return `${beginning}\n${latin1(content)}\nQ`;
  }

  function numberOf(mask: SoftMask | undefined): number {
    if (mask && !masks.includes(mask)) masks.push(mask);
    return mask ? masks.indexOf(mask) : -1;
  }

  function written({ fill, stroke, blends, multiplies, mask, outerMask }: Veil): string {
    const numbers = [fill, stroke, Number(blends), Number(multiplies), numberOf(mask), numberOf(outerMask)];
    return `${numbers.map(formatExact).join(' ')} ${VEIL}`;
  }

  return inside(data, { resources: own, group: NO_VEIL, veil: NO_VEIL, depth: 0 });
}

export function readVeil({ args }: ContentOp, masks: readonly SoftMask[]): Veil {
  const [fill = 1, stroke = 1, blends, multiplies, mask = -1, outer = -1] = args as readonly number[];
  return { fill, stroke, blends: !!blends, multiplies: !!multiplies, mask: masks[mask], outerMask: masks[outer] };
}
