// What has come from the page before becomes text of its new page in the file: whoever opens that finds paragraphs and
// tables there as on any other page, and not boxes that lie on it.
import { groupBy } from '../../../shared/groupBy';
import { type DrawingTools, drawShape } from '../../addedObjects/file/drawObject';
import { createForm } from '../../addedObjects/file/layerForm';
import { writeText } from '../../addedObjects/file/writeText';
import { pageContentBytes, pageContentStreams } from '../../content/pageContent';
import { isolateResources } from '../../content/resources';
import { rectCorners } from '../../geometry/geometry';
import { deleteEntries, ensureDict, entryAt, setEntry } from '../../pdf/objects';
import { visibleBox } from '../../pdf/pageBoxes';
import type { PDFPage } from '../../pdf/pdflib';
import { latin1, latin1Bytes } from '../../pdf/strings';
import { LAYER_KEY } from '../../redaction/ownLayer';
import { documentFonts } from '../../text/edits/letters/documentFonts';
import { type Neighbour, placeOnPage, placesBeside, writeAt } from '../../text/edits/writing/contentPlaces';
import { pageWriter } from '../../text/edits/writing/pageWriter';
import { textBlocks } from '../../text/lines/textBlocks';
import type { PageText } from '../../text/pageText';
import { readPageText } from '../../text/readPageText';
import { type Replacements, rewriteContent, setPageContent } from '../../text/rewriting/rewriteContent';
import { isContinuedNote, isContinuedRule, type OfText } from './continuation';
import { type Extents, extentsAt } from './pushes';
import { sameAngle } from './standing';

/** Texts are numbered as they are read. */
const numberOf = ({ kind, id }: OfText) => (kind === 'text' ? Number.parseInt(id.replace(/^.*-n?/, ''), 10) : -1);

/** What has come together follows each other from the top down, also where some of it has been typed since. */
function asRead(objects: readonly OfText[]): readonly OfText[] {
  const angle = objects[0]?.rotation ?? 0;
  const isNote = (object: OfText) => isContinuedNote(object) || isContinuedRule(object);
  const groups = groupBy(objects, object => `${isNote(object)} ${object.id.split('-')[0]}`);
  const topOf = (group: readonly OfText[]) => Math.max(...group.map(({ rect }) => extentsAt(rect, angle).perp[1]));
  return [...groups.values()]
    .sort((a, b) => topOf(b) - topOf(a))
    .flatMap(group => group.toSorted((a, b) => numberOf(a) - numberOf(b)));
}

/** The text of a page that has no layer of the editor. Nothing where its content can't be read, and so not be written anew. */
export function readToWrite(page: PDFPage): PageText | undefined {
  try {
    return readPageText(page);
  } catch {
    return undefined;
  }
}

/** `text` is a reading of the page as it is. */
export async function writeContinued(
  page: PDFPage,
  text: PageText,
  come: readonly OfText[],
  tools: DrawingTools & { isToTag?: boolean },
): Promise<void> {
  const apart = (content: string) => (tools.isToTag ? `${APART}${content}${APART}` : content);
  const objects = asRead(come);
  isolateResources(page);
  const resources = ensureDict(page.node, 'Resources');
  const drawn = [];
  for (const object of objects) {
    const form = createForm(tools.out.context, tools.fontsFor, resources);
    if (object.kind === 'text') drawn.push(await writeText(form, object, tools));
    else {
      await drawShape(form, object, tools);
      drawn.push({ content: form.operators.join('\n'), ends: { written: rectCorners(object.rect) } });
    }
  }
  const besides = neighboursOf(objects, text);
  const texts = drawn.map(({ ends }, at) => ({ ...ends, beside: besides[at] as Neighbour }));
  const places = placesBeside(text, texts, visibleBox(page));
  const writer = pageWriter(page, text, documentFonts(tools.out));
  const replaced: Replacements = new Map();
  const onTop: string[] = [];
  for (const [at, { content }] of drawn.entries()) {
    const place = places[at];
    if (place) writeAt(place, apart(content), writer, replaced);
    else onTop.push(`q\n${apart(content)}\nQ`);
  }
  await setPageContent(page, rewriteContent(page, text, replaced), text.depth, onTop.join('\n'));
  if (tools.isToTag) partContent(page);
}

/** Parts the content of a page until it is tagged. */
const APART = '\n%OPdfApart\n';
/** On a stream of its own, which passes for one of the editor's until then: only such ones get tags. */
const APART_KEY = 'OPdfApart';

/** Pages whose content is parted. */
const parted = new WeakSet<PDFPage>();

function partContent(page: PDFPage) {
  parted.add(page);
  const { context } = page.doc;
  const parts = latin1(pageContentBytes(page)).split(APART);
  const streams = parts.map((part, at) =>
    context.register(context.flateStream(latin1Bytes(part), at % 2 ? { [LAYER_KEY]: true, [APART_KEY]: true } : {})),
  );
  setEntry(page.node, 'Contents', streams);
}

/** From now on they are content like any other. */
export function endTagging(page: PDFPage) {
  if (!parted.delete(page)) return;
  for (const { dict } of pageContentStreams(page))
    if (entryAt(dict, APART_KEY)) deleteEntries(dict, LAYER_KEY, APART_KEY);
}

/** By each object: next to which text of the page it is read. */
function neighboursOf(objects: readonly OfText[], text: PageText): Neighbour[] {
  const runs = new Map(text.runs.map(run => [run.key, run]));
  const angle = objects[0]?.rotation ?? 0;
  const own = textBlocks(text).flatMap(block => {
    if (!sameAngle(block.angle, angle)) return [];
    const places = block.runs.flatMap(key => runs.get(key) ?? []).map(run => placeOnPage(text, run));
    return { ...extentsAt(block.bbox, angle), first: Math.min(...places), last: Math.max(...places) };
  });
  const come = objects.map(({ rect }) => extentsAt(rect, angle));
  return come.map(object => {
    // The cells of a row stay together.
    const [first = object] = come.filter(other => isInRow(other, object)).sort((a, b) => a.along[0] - b.along[0]);
    const inColumn = <Other extends Extents>(others: readonly Other[]) =>
      others.filter(({ along }) => along[0] < first.along[1] && along[1] > first.along[0]);
    const near = inColumn(own);
    const around = near.length ? near : own;
    const isAbove = ({ perp }: Extents) => perp[1] > first.perp[1];
    const [above] = around.filter(isAbove).sort((a, b) => a.perp[0] - b.perp[0]);
    const [below] = around.filter(block => !isAbove(block)).sort((a, b) => b.perp[1] - a.perp[1]);
    if (!below) return { after: above?.last ?? text.ops.length };
    if (!above) return { before: below.first };
    // All that has come between these two goes with the nearer one.
    const between = inColumn(come).filter(({ perp }) => perp[1] < above.perp[1] && perp[1] > below.perp[1]);
    const [top, bottom] = [
      Math.max(...between.map(({ perp }) => perp[1])),
      Math.min(...between.map(({ perp }) => perp[0])),
    ];
    return above.perp[0] - top < bottom - below.perp[1] ? { after: above.last } : { before: below.first };
  });
}

function isInRow(a: Extents, b: Extents) {
  const shared = Math.min(a.perp[1], b.perp[1]) - Math.max(a.perp[0], b.perp[0]);
  return shared > 0.5 * Math.min(a.perp[1] - a.perp[0], b.perp[1] - b.perp[0]);
}
