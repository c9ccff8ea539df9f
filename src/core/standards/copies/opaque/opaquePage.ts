/*
 * Redraws a page so that its transparent parts need no transparency: colours are mixed with their
 * ground, and soft masks become drawings or clips where they can. The looks are appended to the
 * page's own operations, which are grouped into units and gone through in order. For each veiled
 * unit `whatLiesUnder` finds ground and place, then `maskAsDrawing` or else `opaqueColors` gives
 * new texts by operation index. Units that stay go straight into `replacements`; the others wait
 * for `drawUnder`, which sets them before earlier operations, and one splice writes it all.
 */
import { joinBytes } from '../../../../shared/joinBytes';
import { type PlacedLook, paintLooks } from '../../../content/annotationDrawings';
import { type ContentOp, isName } from '../../../content/operands';
import { pageContentBytes } from '../../../content/pageContent';
import { parseContent } from '../../../content/parseContent';
import { PAINTING } from '../../../content/paths';
import { addResource, isolateResources } from '../../../content/resources';
import { openStates } from '../../../content/surplusRestores';
import { formatExact, formatName } from '../../../content/writeContent';
import type { Rgb } from '../../../geometry/color';
import { areaOf, intersect, invertMatrix, type Matrix, multiplyMatrices, type Rect } from '../../../geometry/geometry';
import { type Kind, spaceAt } from '../../../grayscale/spaces';
import { unpainted } from '../../../layers/finalContent';
import { readSurroundings, type Surroundings } from '../../../pageObjects/surroundings';
import { dictAt, ensureDict, objectAt, pdfName, streamAt } from '../../../pdf/objects';
import type { PDFDict, PDFObject, PDFPage } from '../../../pdf/pdflib';
import { latin1, latin1Bytes } from '../../../pdf/strings';
import type { ContentText } from '../../../text/pageText';
import { setPageContent } from '../../../text/rewriting/rewriteContent';
import { spliceContent } from '../../../text/rewriting/spliceContent';
import { type Ink, inkOf } from './ink';
import { isShape, opacityOf, paintedMask, shapePath, strengthAround } from './paintedMask';
import { type Painting, readUnits, type Unit } from './readUnits';
import { spreadOut, VEIL } from './spreadOut';
import { toneOf, WHITE } from './tone';
import { tonedImage, tonedPattern, tonedShading } from './toned';
import { isVeil, type SoftMask } from './veil';

/** Of what lies under pictures and coloured boxes, more than this is missed. */
const MISSED = 0.25;
/** Text that was hardly transparent is rather there to be read than to be read through. */
const READABLE = 0.6;
/** What fades out is seen at half its strength at most. */
const FADING = 0.3;

/** A drawing that goes under others, before the operation `to`. */
interface Moved {
  unit: Unit;
  /**
   * Never Infinity here: a unit with nothing to go under is changed where it stands.
   */
  to: number;
  /** What takes the place of its operations. */
  edits: ReadonlyMap<number, string>;
}

/**
 * Draws what was transparent in colours that look the same on their ground, and under the words that it would cover.
 * `looks` are drawn over the page, and become a part of it.
 */
export async function makePageOpaque(
  page: PDFPage,
  looks: readonly PlacedLook[],
  isSoft: (image: PDFDict) => boolean,
): Promise<void> {
  // Toned patterns, images and drawn masks are added to these resources later, so they must be the
  // page's own first.
  isolateResources(page);
  const resources = ensureDict(page.node, 'Resources');
  const over = latin1Bytes(paintLooks(looks, resources).join('\n'));
  const masks: SoftMask[] = [];
  const own = spreadOut(pageContentBytes(page), resources, masks);
  const data = joinBytes([own, latin1Bytes('\n'), spreadOut(over, resources, masks)]);
  const content: ContentText = { id: '', data, ops: parseContent(data), opText: new Map(), path: [], resources };
  const { ops } = content;
  const textOf = ({ start, end }: ContentOp) => latin1(data.subarray(start, end));
  const units = readUnits(ops, resources, masks, isSoft);

  const replacements = new Map<number, string>();
  // The `VEIL` operations serve only this pass, and none may be left in the written page.
  for (const [index, { op }] of ops.entries()) if (op === VEIL) replacements.set(index, '');
  const moved: Moved[] = [];
  const places = new Map<Unit, number>();
  for (const [rank, unit] of units.entries()) {
    if (!unit.isVeiled) continue;
    const { ground, to, hidden } = whatLiesUnder(unit, units, rank, places);
    // In a box of 100 by 40, others have to hide more than 1000 of its 4000 square units.
    const isHidden = hidden > MISSED * areaOf(unit.box);
    const painted = await maskAsDrawing(unit, ops, textOf, resources, ground);
    // Set before the next unit is looked at, because `whatLiesUnder` takes a drawn mask for
    // something that later boxes and pictures must go under.
    unit.isDrawnMask = painted !== undefined;
    const isStrong = unit.paintings.every(({ veil }) => veil.fill >= READABLE);
    // Shapes without any transparency of their own stay where they are. So does what is strong
    // enough, if it is a drawn mask that touches no earlier text, or text of which too much would
    // be hidden below.
    const staysOnTop =
      unit.paintings.every(isOpaqueShape) ||
      (isStrong && (painted ? !liesOnText(unit, units, rank) : isHidden && unit.kind === 'text'));
    const edits = painted ?? opaqueColors(unit, ops, textOf, resources, ground);
    if (to === Infinity || staysOnTop) for (const [index, text] of edits) replacements.set(index, text);
    else {
      moved.push({ unit, to, edits });
      places.set(unit, to);
    }
  }
  drawUnder(content, moved, textOf, replacements);
  const written = spliceContent(content, replacements).data;
  await setPageContent(page, written, openStates(ops));
}

/** Takes the drawings from where they stood. */
function drawUnder(
  content: ContentText,
  moved: readonly Moved[],
  textOf: (operation: ContentOp) => string,
  replacements: Map<number, string>,
) {
  const { ops } = content;
  const surroundings = readSurroundings(content, new Set(moved.flatMap(({ unit, to }) => [unit.first, to])));
  const around = (index: number) => surroundings.get(index) as Surroundings;
  const under = new Map<number, string>();
  // Of what comes to the same place, the words lie on top.
  const height = ({ unit }: Moved) => Number(unit.kind === 'text');
  // The sort is stable, so units of the same height keep their order on the page.
  for (const { unit, to, edits } of moved.toSorted((a, b) => height(a) - height(b))) {
    const { state, depth } = around(unit.first);
    const shown = ops
      .slice(unit.first, unit.last + 1)
      .map((operation, at) => (operation.op === VEIL ? '' : (edits.get(unit.first + at) ?? textOf(operation))));
    // `state` opens as many states as `depth` says, and one more is opened here: with a depth of
    // 2, three `Q` close them all.
    const drawing = `/Artifact BMC q ${state}\n${shown.join(' ')}\n${'Q '.repeat(depth + 1)}EMC\n`;
    under.set(to, (under.get(to) ?? '') + drawing);
    // Only the paintings go from the old place. The operations between them stay, as what follows
    // may depend on the state they set.
    for (const { index } of unit.paintings) replacements.set(index, unpainted(ops[index] as ContentOp) ?? '');
  }
  for (const [to, drawings] of under) {
    const { state, depth } = around(to);
    // Read after all units have been taken away, since `to` may itself be an operation that was
    // changed or emptied. An empty text counts as a replacement.
    const first = replacements.get(to) ?? textOf(ops[to] as ContentOp);
    // Only the end of its state ends a clip.
    replacements.set(to, `${'Q '.repeat(depth + 1)}\n${drawings} q ${state} ${first}`);
  }
}

/**
 * The colour on which something stands, before which operation it has to be drawn to cover no word, and how much of it
 * others hide there. `places` tells where other texts have come to be drawn.
 */
function whatLiesUnder(unit: Unit, units: readonly Unit[], rank: number, places: ReadonlyMap<Unit, number>) {
  // White paper is the ground until something else is found, and -1 puts every operation after it.
  const { box, kind } = unit;
  let [ground, groundEnd] = [WHITE, -1];
  let to = Infinity;
  let hidden = 0;
  for (let index = 0; index < rank; index++) {
    const other = units[index] as Unit;
    // Text minds no veiled unit. Boxes and pictures also mind veiled text and drawn masks.
    if (other.isVeiled && (kind === 'text' || !(other.kind === 'text' || other.isDrawnMask))) continue;
    const common = intersect(other.box, box);
    if (!common) continue;
    // A plain box around the whole unit is its new ground. What was found below that box no longer
    // matters, so both results start again.
    if (other.ground && !other.isVeiled && holds(other.box, box)) {
      [ground, groundEnd, to, hidden] = [other.ground, other.last, Infinity, 0];
      continue;
    }
    const place = places.get(other) ?? other.place;
    // Going before the ground would hide the unit itself. With a ground that ends at operation 20,
    // places 12, 50 and 35 give 35: the first is passed over, and the least of the others wins.
    if (place > groundEnd) to = Math.min(to, place);
    if (other.covers) hidden += areaOf(common);
  }
  return { ground, to, hidden };
}

const liesOnText = ({ box }: Unit, units: readonly Unit[], rank: number) =>
  units.slice(0, rank).some(other => other.kind === 'text' && intersect(other.box, box));

/**
 * Each side may be off by one unit: a box from 10 to 100 still holds one from 9.5 to 100.5.
 */
const holds = (outer: Rect, [x1, y1, x2, y2]: Rect) =>
  outer[0] <= x1 + 1 && outer[1] <= y1 + 1 && outer[2] >= x2 - 1 && outer[3] >= y2 - 1;

/** Of a box in one colour, a soft mask shows letters or a picture: they are drawn themselves, in this colour. */
async function maskAsDrawing(
  unit: Unit,
  ops: readonly ContentOp[],
  textOf: (operation: ContentOp) => string,
  resources: PDFDict,
  ground: Rgb,
): Promise<Map<number, string> | undefined> {
  const [{ index, veil, paint }] = unit.paintings as [Painting];
  const [fill, ctm] = [inkOf(paint.fill, 'fill'), paint.space];
  const { mask, outerMask } = veil;
  const isInColor = unit.isRectangle && !fill.pattern && fill.kind !== 'lab';
  const { fill: rule } = PAINTING.get(ops[index]?.op ?? '') ?? {};
  if (!mask || !isInColor || !rule) return undefined;

  // The strengths multiply: a fill of 0.8 through a mask of opacity 0.5 gives 0.4, and where the
  // mask itself has strength 0.5, 0.2 is left.
  const opacity = veil.fill * opacityOf(mask);
  const toneAt = (strength: number) => (kind: Kind) => toneOf(kind, strength * opacity, veil.multiplies, ground);
  const writtenAt = (strength: number) => withTone(fill, toneAt(strength), resources);
  const drawing = await paintedMask(mask, {
    space: spaceAt(fill.space, resources) ?? pdfName(fill.space),
    spaceName: fill.space,
    valuesAt: strength => fill.values.map(toneAt(strength)(fill.kind)),
    writtenAt,
  });
  if (!drawing) return undefined;
  const around = strengthAround(mask);
  // The colour is set before the path begins, as PDF allows no colour operators between building a
  // path and painting it. The `q` is closed by the `Q` in `shown`, so both edits belong together.
  const first = `q ${clipBy(outerMask, ctm)} ${writtenAt(around)} ${textOf(ops[unit.first] as ContentOp)}`;
  // The rectangle becomes the clip of the drawing, and is filled itself only if the mask lets
  // something through around its own drawing.
  const shown = `W ${around > 0 ? rule : 'n'} ${into(spaceOf(mask, ctm))} ${use(resources, 'XObject', drawing)} Do Q`;
  return new Map([
    [unit.first, first],
    [index, shown],
  ]);
}

const into = (space: Matrix) => `${space.map(formatExact).join(' ')} cm`;
/** Of a mask, seen from a drawing. */
const spaceOf = ({ space }: SoftMask, ctm: Matrix) => multiplyMatrices(space ?? ctm, invertMatrix(ctm));

/** A mask that is nothing but a shape clips what is drawn through it. */
function clipBy(mask: SoftMask | undefined, ctm: Matrix): string {
  const shape = mask && isShape(mask) && strengthAround(mask) === 0 ? shapePath(mask) : undefined;
  if (!mask || !shape) return '';
  const space = spaceOf(mask, ctm);
  // The inverse matrix leads back to the space of the drawing. A `Q` would do so too, but would
  // also end the clip.
  return `${into(space)} ${shape} W n ${into(invertMatrix(space))}`;
}

/** Nothing shines through it where it is drawn. */
const isOpaqueShape = ({ veil: { mask, ...veil }, paint }: Painting) =>
  !!mask && !isVeil(veil) && opacityOf(mask) === 1 && clipBy(mask, paint.space) !== '';

/** By the operations of a unit: what paints the same without a veil. */
function opaqueColors(
  unit: Unit,
  ops: readonly ContentOp[],
  textOf: (operation: ContentOp) => string,
  resources: PDFDict,
  ground: Rgb,
): Map<number, string> {
  const edits = new Map<number, string>();
  for (const { index, veil, paint } of unit.paintings) {
    if (!isVeil(veil)) continue;
    const [fill, stroke] = [inkOf(paint.fill, 'fill'), inkOf(paint.stroke, 'stroke')];
    const operation = ops[index] as ContentOp;
    const clip = clipBy(veil.mask, paint.space);
    // A mask that can't be a clip is taken as fading: an alpha of 0.8 is lowered to 0.3, while 0.2
    // stays. Pictures keep their alpha.
    const strengthOf = (alpha: number) =>
      veil.mask && !clip && unit.kind !== 'picture' ? Math.min(alpha, FADING) : alpha;
    const toneFor = (alpha: number) => (kind: Kind) => toneOf(kind, strengthOf(alpha), veil.multiplies, ground);
    const colored = (ink: Ink, alpha: number) => withTone(ink, toneFor(alpha), resources);
    const before = `${clip && `q ${clip}`} ${colored(fill, veil.fill)} ${colored(stroke, veil.stroke)}`;
    // What follows on the page expects the old colours, so they are chosen again.
    const after = `${clip && 'Q'} ${fill.written} ${stroke.written}`;
    const shown = replacedDrawing(operation, resources, toneFor(veil.fill)) ?? textOf(operation);
    // The colours of a path must come before its first operation, not between its lines and their
    // painting.
    const first = unit.kind === 'path' ? unit.first : index;
    if (first === index) edits.set(index, `${before} ${shown} ${after}`);
    else {
      edits.set(first, `${before} ${textOf(ops[first] as ContentOp)}`);
      edits.set(index, `${shown} ${after}`);
    }
  }
  return edits;
}

function withTone(ink: Ink, toneFor: (kind: Kind) => ReturnType<typeof toneOf>, resources: PDFDict): string {
  const { kind, values, pattern, op, written } = ink;
  if (pattern) {
    // From `/Pattern cs /P1 scn` the last two words are cut, and the new name and operator are put
    // after `/Pattern cs`. A pattern that can't be toned is written as it was.
    const toned = tonedPattern(objectAt(dictAt(resources, 'Pattern'), pattern), toneFor);
    return toned ? `${written.replace(/\s\S+\s+\S+$/, '')} ${use(resources, 'Pattern', toned)} ${op}` : written;
  }
  // The choice of a space has to be repeated before its values: `/Cs1 cs 0.2 scn` gives `/Cs1 cs`,
  // but `0.2 g` gives nothing, as `g` chooses its space itself.
  const space = /^\s*(.*? (?:cs|CS))\b/.exec(written)?.[1] ?? '';
  const tone = toneFor(kind);
  return `${space} ${values.map(tone).map(formatExact).join(' ')} ${op}`;
}

/**
 * Undefined for whatever has no toned version, and the caller then writes the operation's own
 * text.
 */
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

/**
 * Adds the object to the resources as well as giving its written name, so call it only for what is
 * drawn.
 */
const use = (resources: PDFDict, kind: string, object: PDFObject) =>
  formatName(addResource(resources, kind, object, 'OPdfOpaque'));
