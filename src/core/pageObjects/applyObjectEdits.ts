import { joinBytes } from '../../shared/joinBytes';
import { showsAll } from '../content/clipFrame';
import { type ContentOp, isDict, isName } from '../content/operands';
import { addResource, isolateResources } from '../content/resources';
import { formatExact, formatName, formatOperand } from '../content/writeContent';
import type { BinaryId } from '../document/binaries';
import { invertMatrix, type Matrix, multiplyMatrices } from '../geometry/geometry';
import { localFrame } from '../geometry/viewGeometry';
import { ensureDict } from '../pdf/objects';
import type { PDFDict, PDFDocument, PDFPage, PDFStream } from '../pdf/pdflib';
import { latin1, latin1Bytes } from '../pdf/strings';
import { embedPicture, uprightMatrix } from '../pictures/embedPicture';
import { numbersAround } from '../redaction/silenceMarks';
import type { RewrittenTag } from '../structure/tagChanges';
import type { Retag } from '../text/edits/writing/pageWriter';
import { createRetagger } from '../text/edits/writing/writtenTags';
import { openMark } from '../text/glyphs/markedContent';
import type { ContentText } from '../text/pageText';
import { setPageContent } from '../text/rewriting/rewriteContent';
import { spliceContent } from '../text/rewriting/spliceContent';
import { withoutSpokenTexts } from '../text/rewriting/spokenTexts';
import { editedBBox, editTransform } from './editGeometry';
import { isChanged, type ObjectEdit, type ObjectPicture, takesOut } from './objectEdit';
import { opacityState } from './opacityState';
import type { PageObject } from './pageObject';
import { scan } from './scan';
import { readSurroundings, type Surroundings } from './surroundings';

/** What the tags of a document have to hear of. */
export interface ObjectChanges {
  /** Gets what now stands under other numbers. Without it, the numbers stay. */
  tags?: RewrittenTag[] | undefined;
  /** Of the tagged content from which something was deleted; set once anything was. */
  lost?: Set<number> | undefined;
}

/** The picture files that edits name. */
export type EditPictures = ReadonlyMap<BinaryId, Uint8Array>;

interface Change {
  edit: ObjectEdit;
  object: PageObject;
  /** What draws another picture in its place. */
  instead?: string;
}

/** What is less is an error of rounding, or too small to be seen. */
const NOTHING = 1e-12;

/** Writes the edits into a page of the document, and says how many can't be. */
export async function applyObjectEdits(
  out: PDFDocument,
  page: PDFPage,
  edits: readonly ObjectEdit[],
  heard: ObjectChanges = {},
  pictures: EditPictures = new Map(),
): Promise<number> {
  if (edits.length === 0) return 0;
  const scanned = scan(page);
  const objects = new Map(scanned.objects.map(object => [object.key, object]));
  const changes: Change[] = [];
  let failed = 0;
  for (const edit of edits) {
    const object = objects.get(edit.id);
    if (!object || (isChanged(edit) && !canDraw(edit, object))) failed++;
    else if (isChanged(edit)) changes.push({ edit, object });
  }
  if (changes.length === 0) return failed;

  const tagger = changes.some(({ edit }) => edit.order) && heard.tags ? createRetagger(page) : undefined;
  isolateResources(page);
  for (const change of changes) {
    const { picture, deleted } = change.edit;
    if (!picture || deleted) continue;
    const bytes = pictures.get(picture.binary);
    if (bytes) change.instead = await drawPicture(page, change.object, picture, bytes);
    else failed++;
  }
  const { content, depth } = scanned;
  const { replacements, back, front } = rewritten(content, changes, {
    retag: tagger?.retag,
    nameOf: opacity => opacityState(out, page, opacity),
  });
  if (changes.some(({ edit }) => takesOut(edit))) heard.lost = silence(content, changes, replacements);
  const { data } = spliceContent(content, replacements);
  await setPageContent(page, joinBytes([latin1Bytes(back), data]), depth, front);
  for (const tag of tagger?.finish() ?? []) heard.tags?.push({ ...tag, isMoved: true });
  return failed;
}

/** In the space in which the object is placed. */
async function drawPicture(
  { node, doc }: PDFPage,
  { ctm }: PageObject,
  { rect, rotation }: ObjectPicture,
  bytes: Uint8Array,
): Promise<string> {
  const image = await embedPicture(doc.context, bytes);
  const name = addResource(ensureDict(node, 'Resources'), 'XObject', image);
  const { matrix, width, height } = localFrame(rect, rotation);
  const upright = uprightMatrix(doc.context.lookup(image) as PDFStream);
  const steps: Matrix[] = [upright, [width, 0, 0, height, 0, 0], matrix, invertMatrix(ctm)];
  return `${placed(steps.reduce(multiplyMatrices))} ${formatName(name)} Do`;
}

function canDraw({ deleted, scale = 1 }: ObjectEdit, { ctm: [a, b, c, d] }: PageObject) {
  const area = Math.abs(a * d - b * c);
  return deleted || (scale > 0 && Number.isFinite(area) && area >= NOTHING);
}

/** What takes the place of the operations that draw the objects, and what is drawn before and after everything else. */
function rewritten(
  content: ContentText,
  changes: readonly Change[],
  { retag, nameOf }: { retag: Retag | undefined; nameOf(opacity: number): string },
) {
  const replacements = new Map<number, string>();
  const [back, front]: [string[], string[]] = [[], []];
  const staying = changes.filter(({ edit }) => !edit.deleted);
  const surroundings = readSurroundings(
    content,
    staying.map(({ object }) => object.op),
  );
  for (const { edit, object, instead } of changes) {
    const around = surroundings.get(object.op);
    if (!around) {
      replacements.set(object.op, '');
      continue;
    }
    const { start, end } = content.ops[object.op] as ContentOp;
    const { order, opacity = 1 } = edit;
    const moved = editTransform(object.bbox, edit);
    const shown = instead ?? latin1(content.data.subarray(start, end));
    const state = opacity < 1 ? `${formatName(nameOf(opacity))} gs ` : '';
    /** From the space in which a page begins. */
    const apart = (matrix: Matrix) => `q ${placed(matrix)} ${around.look} ${state}${shown}\nQ`;

    if (order) {
      const layer = order === 'front' ? front : back;
      layer.push(marked(apart(moved), around, content.resources, retag));
      replacements.set(object.op, '');
    } else if (object.frame && !showsAll(object.frame, editedBBox(object.bbox, edit))) {
      // Only the end of its state ends a clip.
      const leave = 'Q '.repeat(around.depth + 1);
      replacements.set(object.op, `${leave}${apart(moved)} q ${around.state}`);
    } else {
      const fromHere = multiplyMatrices(moved, invertMatrix(object.ctm));
      const inPlace = `q ${placed(multiplyMatrices(object.ctm, fromHere))} ${state}${shown}\nQ`;
      replacements.set(object.op, around.isMasked ? apart(fromHere) : inPlace);
    }
  }
  return { replacements, back: back.map(drawing => `${drawing}\n`).join(''), front: front.join('\n') };
}

const placed = (matrix: Matrix) =>
  `${matrix.map(entry => formatExact(Math.abs(entry) < NOTHING ? 0 : entry)).join(' ')} cm`;

/** In the layer where it stood, and with its tag. */
function marked(drawing: string, { marks }: Surroundings, resources: PDFDict | undefined, retag: Retag | undefined) {
  const openings = marks.map(({ op, args: [name, properties] }) => {
    const { mcid } = openMark({}, properties, resources);
    const tag = isName(name) ? name.v : '';
    if (!retag || mcid === undefined)
      return [name, properties]
        .flatMap(operand => (operand === undefined ? [] : formatOperand(operand)))
        .concat(op)
        .join(' ');
    const entries = new Map(isDict(properties) ? properties.v : []).set('MCID', retag({ name: tag, mcid }));
    return `${formatName(tag)} ${formatOperand({ t: 'dict', v: entries })} BDC`;
  });
  return [...openings, drawing, ...marks.map(() => 'EMC')].join('\n');
}

/** What is said of the deleted objects in words goes too. Gives the numbers of the tagged content around them. */
function silence(content: ContentText, changes: readonly Change[], replacements: Map<number, string>): Set<number> {
  const gone = new Set(changes.flatMap(({ edit, object }) => (edit.deleted ? object.op : [])));
  for (const [index, by] of withoutSpokenTexts(content, gone)) replacements.set(index, by);
  return numbersAround(content, gone);
}
