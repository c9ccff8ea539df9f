import { joinBytes } from '../../../../shared/joinBytes';
import { type ContentOp, isName } from '../../../content/operands';
import { pageContentBytes } from '../../../content/pageContent';
import { parseContent } from '../../../content/parseContent';
import { addResource, isolateResources } from '../../../content/resources';
import { formatExact, formatName } from '../../../content/writeContent';
import type { Rgb } from '../../../document/color';
import { areaOf, intersect, type Rect } from '../../../document/geometry';
import type { Kind } from '../../../grayscale/spaces';
import { unpainted } from '../../../layers/finalContent';
import { readSurroundings } from '../../../pageObjects/surroundings';
import { type PlacedLook, paintLooks } from '../../../pdf/annotationDrawings';
import { dictAt, ensureDict, objectAt, streamAt } from '../../../pdf/objects';
import type { PDFDict, PDFObject, PDFPage, PDFStream } from '../../../pdf/pdflib';
import { latin1, latin1Bytes } from '../../../pdf/strings';
import { setPageContent } from '../../../text/rewriteContent';
import { spliceContent } from '../../../text/spliceContent';
import { type Paint, readUnits, type Unit } from './readUnits';
import { spreadOut, VEIL } from './spreadOut';
import { toneOf, WHITE } from './tone';
import { tonedImage, tonedPattern, tonedShading } from './toned';
import { isVeil } from './veil';

/** Of what lies under pictures and coloured boxes, more than this is missed. */
const MISSED = 0.25;
/** Text that was hardly transparent is rather there to be read than to be read through. */
const READABLE = 0.6;
/** What fades out is seen at half its strength at most. */
const FADING = 0.3;

/**
 * Draws what was transparent in colours that look the same on their ground, and under the words that it would cover.
 * `looks` are drawn over the page, and become a part of it. False when something is hidden now, or looks another way.
 */
export async function makePageOpaque(
  page: PDFPage,
  looks: readonly PlacedLook[],
  isSoft: (image: PDFStream) => boolean,
) {
  isolateResources(page);
  const resources = ensureDict(page.node, 'Resources');
  const own = spreadOut(
    pageContentBytes(page, undefined, () => {}),
    resources,
  );
  const over = paintLooks(looks, resources).join('\n');
  const data = joinBytes([own, latin1Bytes('\n'), spreadOut(latin1Bytes(over), resources)]);
  const ops = parseContent(data);
  const textOf = ({ start, end }: ContentOp) => latin1(data.subarray(start, end));
  const units = readUnits(ops, textOf, resources, isSoft);

  const replacements = new Map<number, string>();
  for (const [index, { op }] of ops.entries()) if (op === VEIL) replacements.set(index, '');
  const moved: { unit: Unit; to: number; edits: ReadonlyMap<number, string> }[] = [];
  const places = new Map<Unit, number>();
  let isSame = true;
  for (const [rank, unit] of units.entries()) {
    if (!unit.isVeiled) continue;
    const { ground, to, hidden } = whatLiesUnder(unit, units, rank, places);
    const isHidden = hidden > MISSED * areaOf(unit.box);
    const staysOnTop = isHidden && unit.kind === 'text' && unit.paintings.every(({ veil }) => veil.fill >= READABLE);
    const edits = opaqueColors(unit, ops, textOf, resources, ground);
    if (unit.paintings.some(({ veil }) => veil.isMasked) || (isHidden && !staysOnTop)) isSame = false;
    if (to === Infinity || staysOnTop) for (const [index, text] of edits) replacements.set(index, text);
    else {
      moved.push({ unit, to, edits });
      places.set(unit, to);
    }
  }

  const content = { id: '', data, ops, opText: new Map(), path: [], resources };
  const around = readSurroundings(content, new Set(moved.flatMap(({ unit, to }) => [unit.first, to])));
  const under = new Map<number, string>();
  // Of what comes to the same place, the words lie on top.
  const isText = ({ unit }: (typeof moved)[number]) => Number(unit.kind === 'text');
  for (const { unit, to, edits } of moved.toSorted((a, b) => isText(a) - isText(b))) {
    const { state, depth } = around.get(unit.first) ?? { state: '', depth: 0 };
    const shown = ops
      .slice(unit.first, unit.last + 1)
      .map((operation, at) => (operation.op === VEIL ? '' : (edits.get(unit.first + at) ?? textOf(operation))));
    const drawing = `/Artifact BMC q ${state}\n${shown.join(' ')}\n${'Q '.repeat(depth + 1)}EMC\n`;
    under.set(to, (under.get(to) ?? '') + drawing);
    for (const { index } of unit.paintings) replacements.set(index, unpainted(ops[index] as ContentOp) ?? '');
  }
  for (const [to, drawings] of under) {
    const { state, depth } = around.get(to) ?? { state: '', depth: 0 };
    const first = replacements.get(to) ?? textOf(ops[to] as ContentOp);
    // Only the end of its state ends a clip.
    replacements.set(to, `${'Q '.repeat(depth + 1)}\n${drawings} q ${state} ${first}`);
  }
  const written = spliceContent(content, replacements).data;
  const depth = ops.reduce((open, { op }) => Math.max(0, open + Number(op === 'q') - Number(op === 'Q')), 0);
  await setPageContent(page, written as Uint8Array<ArrayBuffer>, depth);
  return isSame;
}

/**
 * The colour on which something stands, before which operation it has to be drawn to cover no word, and how much of it
 * others hide there. `places` tells where other texts have come to be drawn.
 */
function whatLiesUnder(unit: Unit, units: readonly Unit[], rank: number, places: ReadonlyMap<Unit, number>) {
  const { box, kind } = unit;
  let [ground, groundEnd] = [WHITE, -1];
  let to = Infinity;
  let hidden = 0;
  for (let index = 0; index < rank; index++) {
    const other = units[index] as Unit;
    if (other.isVeiled && (kind === 'text' || other.kind !== 'text')) continue;
    const common = intersect(other.box, box);
    if (!common) continue;
    if (other.ground && !other.isVeiled && holds(other.box, box)) {
      [ground, groundEnd, to, hidden] = [other.ground, other.last, Infinity, 0];
      continue;
    }
    const place = places.get(other) ?? other.place;
    if (place > groundEnd) to = Math.min(to, place);
    if (other.covers) hidden += areaOf(common);
  }
  return { ground, to, hidden };
}

const holds = (outer: Rect, [x1, y1, x2, y2]: Rect) =>
  outer[0] <= x1 + 1 && outer[1] <= y1 + 1 && outer[2] >= x2 - 1 && outer[3] >= y2 - 1;

/** By the operations of a unit: what paints the same without a veil. */
function opaqueColors(
  unit: Unit,
  ops: readonly ContentOp[],
  textOf: (operation: ContentOp) => string,
  resources: PDFDict,
  ground: Rgb,
): Map<number, string> {
  const edits = new Map<number, string>();
  for (const { index, veil, fill, stroke } of unit.paintings) {
    if (!isVeil(veil)) continue;
    const operation = ops[index] as ContentOp;
    const strengthOf = (alpha: number) => (veil.isMasked && unit.kind !== 'picture' ? Math.min(alpha, FADING) : alpha);
    const toneFor = (alpha: number) => (kind: Kind) => toneOf(kind, strengthOf(alpha), veil.multiplies, ground);
    const colored = (paint: Paint, alpha: number) => withTone(paint, toneFor(alpha), resources);
    const before = `${colored(fill, veil.fill)} ${colored(stroke, veil.stroke)}`;
    const after = `${fill.written} ${stroke.written}`;
    const shown = replacedDrawing(operation, resources, toneFor(veil.fill)) ?? textOf(operation);
    const first = unit.kind === 'path' ? unit.first : index;
    if (first === index) edits.set(index, `${before} ${shown} ${after}`);
    else {
      edits.set(first, `${before} ${textOf(ops[first] as ContentOp)}`);
      edits.set(index, `${shown} ${after}`);
    }
  }
  return edits;
}

function withTone(paint: Paint, toneFor: (kind: Kind) => ReturnType<typeof toneOf>, resources: PDFDict): string {
  const { kind, values, pattern, op, written } = paint;
  if (pattern) {
    const toned = tonedPattern(objectAt(dictAt(resources, 'Pattern'), pattern), toneFor);
    return toned ? `${written.replace(/\s\S+\s+\S+$/, '')} ${use(resources, 'Pattern', toned)} ${op}` : written;
  }
  const space = /^\s*(.*? (?:cs|CS))\b/.exec(written)?.[1] ?? '';
  const tone = toneFor(kind);
  return `${space} ${values.map(tone).map(formatExact).join(' ')} ${op}`;
}

function replacedDrawing(
  { op, args: [name] }: ContentOp,
  resources: PDFDict,
  toneFor: (kind: Kind) => ReturnType<typeof toneOf>,
) {
  if (!isName(name)) return undefined;
  if (op === 'sh') {
    const toned = tonedShading(objectAt(dictAt(resources, 'Shading'), name.v), toneFor);
    return toned && `${use(resources, 'Shading', toned)} sh`;
  }
  const image = op === 'Do' ? streamAt(dictAt(resources, 'XObject'), name.v) : undefined;
  const toned = image && tonedImage(image, toneFor);
  return toned && `${use(resources, 'XObject', toned)} Do`;
}

const use = (resources: PDFDict, kind: string, object: PDFObject) =>
  formatName(addResource(resources, kind, object, 'OPdfOpaque'));
