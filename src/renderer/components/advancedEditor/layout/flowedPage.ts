// Where the text of one page stands. What it takes is asked of workers.
import { loadFaces } from '../../../../core/addedObjects/textRuns';
import type { ExtraBox } from '../../../../core/advancedEditor/additions/advancedExtras';
import {
  arrivedLines,
  arrivedObjects,
  arrivedText,
  arrivedTexts,
  isAddedFor,
  stayedAbove,
} from '../../../../core/advancedEditor/layout/arrivedTexts';
import { thingsOn } from '../../../../core/advancedEditor/layout/besideText';
import type { PageGeom } from '../../../../core/advancedEditor/layout/boxObjects';
import { sharesColumn } from '../../../../core/advancedEditor/layout/columns';
import type { LeavingNote } from '../../../../core/advancedEditor/layout/continuation';
import { feetOf, headsOf } from '../../../../core/advancedEditor/layout/feet';
import type { NotesMove } from '../../../../core/advancedEditor/layout/footnotes';
import { partedParagraphs } from '../../../../core/advancedEditor/layout/leavings';
import { type ArrivingRows, type FlowInputs, pageFlow } from '../../../../core/advancedEditor/layout/pageFlow';
import { extentsAt } from '../../../../core/advancedEditor/layout/pushes';
import type { EditedText } from '../../../../core/advancedEditor/layout/standing';
import { tablesOn } from '../../../../core/advancedEditor/layout/tablesInText';
import type { PageRef } from '../../../../core/document/pageRef';
import { type Rect, shareInside } from '../../../../core/geometry/geometry';
import type { TextEdit } from '../../../../core/text/edits/textEdit';
import type { WrittenLine } from '../../../../core/text/edits/writtenLines';
import type { TextBlock } from '../../../../core/text/lines/textBlocks';
import { compact } from '../../../../shared/compact';
import { baredTexts } from '../../../pdf/editing/baredTexts';
import { piecesNow } from '../../../pdf/editing/followWords';
import { editBox, editedLines, editOf, makeEdit, pageTextBlocks } from '../../../pdf/editing/pageEditing';
import { pageCoveredTexts } from '../../../pdf/editing/pageObjects';
import { type DocumentSource, sizeIn } from '../../../pdf/opening/source';
import { readFileLinks } from '../../../pdf/reading/fileLinks';
import { pageLinks } from '../../../pdf/reading/pageLinks';
import type { FlowedPage } from '../../../state/advancedEditor/textFlow';
import { documentState, sourceLookup } from '../../../state/document/document';
import { fieldsOn } from '../../../state/forms/fieldEditing';
import { goneWords, rememberGone } from '../../../state/redaction/goneWords';
import type { AppWindow } from '../../../window/appWindow';
import { linksOn } from '../../links/editing/linksOn';
import { boxesInFlow } from './carryBoxes';
import { coverMoves } from './coverMoves';
import { leavingPictures } from './leavingPictures';
import { arrivedNotes, arrivedOn, flowWithNotes, type LinesOnPage } from './pageNotes';
import { drawingsAndTables, geomOf } from './printedPages';
import { correctedTexts, markMoves, markPlaces, pastedWords, wordMoves } from './wordMoves';

type Obstacles = readonly ExtraBox[];

/** A page on which something has been changed, and how it was. */
export interface ChangedPage {
  page: PageRef;
  before: PageRef | undefined;
  obstacles: Obstacles;
}

const unpushed = new WeakMap<TextEdit, TextEdit>();

/** Its box is asked for once, however often it is pushed. */
function withoutPush(edit: TextEdit): TextEdit {
  if (!edit.style?.pushed) return edit;
  const { pushed: _, ...style } = edit.style;
  const result = unpushed.get(edit) ?? compact({ ...edit, style: Object.keys(style).length ? style : undefined });
  unpushed.set(edit, result);
  return result;
}

/** Whatever was corrected in place made no room: a text that does so now, does so for all that it has grown. */
function withoutOwnGrowth(boxes: EditedText['boxes'], now: readonly TextEdit[], before: readonly TextEdit[]) {
  const pushing = new Set(now.flatMap(({ id, pushes }) => (pushes ? id : [])));
  const late = new Set(before.flatMap(({ id, pushes }) => (!pushes && pushing.has(id) ? id : [])));
  return late.size ? new Map([...boxes].filter(([id]) => !late.has(id))) : boxes;
}

/** Text of the page before that stands above that of a page. */
export interface Arriving {
  /** In points. */
  height: number;
  /** Where it begins, from the top of the page. */
  top: number;
  /** Only above the first column. */
  inColumn: boolean;
  /** What keeps its place all the same, by its keys. */
  header: ReadonlySet<string>;
  /** What doesn't, though it recurs as a header does: the heading of a table. */
  moving: ReadonlySet<string>;
  rows?: ArrivingRows | undefined;
  /** Footnotes that come with it. */
  notes: readonly LeavingNote[];
}

/** The texts of a header that have become so long that they reach those below: they make room for themselves, as all text does. */
function grownOver(headers: readonly TextBlock[], others: readonly TextBlock[], { boxes }: EditedText, geom: PageGeom) {
  const placeOf = ({ bbox }: TextBlock) => extentsAt(bbox, geom.rotation);
  return headers.filter(header => {
    const [stood, box] = [placeOf(header), boxes.get(header.key)];
    const now = box && extentsAt(box, geom.rotation);
    return others
      .map(placeOf)
      .some(
        other => !!now && other.perp[1] < stood.perp[0] + 1 && now.perp[0] < other.perp[1] && sharesColumn(other, now),
      );
  });
}

export async function flowedPage(
  app: AppWindow,
  { page, before, obstacles }: ChangedPage,
  arriving?: Arriving,
): Promise<FlowedPage | undefined> {
  const source = app.get(sourceLookup)(page.sourceId);
  const size = sizeIn(source, page);
  if (!source || !size) return undefined;
  const { pageIndex } = page;
  const geom = geomOf(size, page);
  const textOf = async (edits: readonly TextEdit[]): Promise<EditedText> => {
    const boxes = await Promise.all(
      edits.map(async edit => [edit.id, await editBox(source, pageIndex, withoutPush(edit))] as const),
    );
    return { edits, boxes: new Map(boxes.flatMap(([id, box]) => (box ? [[id, box] as [string, Rect]] : []))) };
  };
  const neighbours = [pageIndex - 1, pageIndex + 1].filter(index => source.sizes[index]);
  const [blocks, drawings, covered, now, old, links, ...beside] = await Promise.all([
    pageTextBlocks(source, pageIndex),
    drawingsAndTables(source, pageIndex),
    pageCoveredTexts(source, pageIndex),
    textOf(page.textEdits),
    textOf(before?.textEdits ?? []),
    pageLinks(source, pageIndex),
    ...neighbours.map(index => pageTextBlocks(source, index)),
  ]);
  // To read them all takes the whole file.
  if (links.length) await readFileLinks(source, pageIndex);

  const objects = [...arrivedObjects(page, geom), ...arrivedObjects(before ?? page, geom)];
  await Promise.all(objects.map(({ style, spans }) => loadFaces(style, spans)));
  const isAdded = isAddedFor(arrivedObjects(page, geom), source);
  const [low, high] = extentsAt(geom.view, geom.rotation).perp;
  const isHigh = ({ bbox }: TextBlock) => extentsAt(bbox, geom.rotation).perp[0] > (low + high) / 2;
  const keysOf = (texts: readonly TextBlock[]) => new Set(texts.map(({ key }) => key));
  const notes = arrivedNotes(page, geom);
  const withNotes = [...blocks, ...notes];
  const feet = isAdded
    ? keysOf(withNotes.filter(block => !isHigh(block)))
    : new Set([...feetOf(withNotes, geom, beside, drawings), ...keysOf(notes)]);
  // What has made room for text above it has to do so again.
  const pushed = objects.length ? old.edits.flatMap(({ id, style }) => (style?.pushed ? id : [])) : [];
  const moving = new Set([...(arriving?.moving ?? []), ...pushed]);
  const still = isAdded
    ? keysOf(blocks.filter(isHigh))
    : new Set([...headsOf(blocks, geom, beside)].filter(key => !moving.has(key)));
  const text = blocks.filter(({ key, flowText }) => !still.has(key) && !feet.has(key) && flowText.trim());
  const grown =
    arriving || objects.length
      ? []
      : grownOver(
          blocks.filter(({ key }) => still.has(key)),
          text,
          now,
          geom,
        );
  const headers = keysOf(blocks.filter(block => still.has(block.key) && !grown.includes(block)));
  const between = blocks.filter(({ key }) => !headers.has(key) && !feet.has(key));
  const stayed = !isAdded && objects.length ? stayedAbove(between, old.edits, geom) : [];
  const atTop = [...headers, ...stayed, ...(isAdded ? [] : (arriving?.header ?? []))];
  // What recurs at the foot is no header: all pictures of the page would stand above it, and keep their place.
  const heads = new Set(atTop.filter(key => !feet.has(key)));
  const isThere = (drawn: Rect) => !page.erasedZones?.some(zone => shareInside(drawn, zone) > 0.9);
  // The words of a printed table that has become editable still stand there: nothing comes up in their place.
  const taken = new Set(now.edits.flatMap(({ id, text }) => (text ? [] : id)));
  const flowing = blocks.filter(({ key, bbox }) => !taken.has(key) || isThere(bbox));
  const corrected = correctedTexts(source, page, before, blocks, [now, old]);
  const onIt = linksOn(app, page);
  const linked = [...onIt.links, ...onIt.foreign.map(({ link }) => link)].map(({ rect }) => rect);
  const marks = await Promise.all(
    page.annotations.map(async comment => ('quads' in comment ? [...(await piecesNow(comment.quads, corrected))] : [])),
  );
  const boxes = boxesInFlow(obstacles, geom);
  const fields = app.get(fieldsOn)(page);
  const own = flowing.filter(({ key, flowText }) => !heads.has(key) && !feet.has(key) && flowText.trim());
  const arrived = arrivedTexts(page, before, own, geom);
  // They have gone to the next page: what has come stands in their place.
  const gone = new Set(arrived ? old.edits.flatMap(({ id, text }) => (text ? [] : id)) : []);
  const inputs: FlowInputs = {
    blocks: gone.size ? flowing.filter(({ key }) => !gone.has(key) || !taken.has(key)) : flowing,
    arrived,
    drawings: drawings.filter(({ rect }) => isThere(rect)),
    covered: covered.filter(({ cover }) => isThere(cover)),
    coverMoves: await coverMoves(corrected, covered, before?.movedRules),
    movedBefore: before?.movedRules,
    now,
    before: { ...old, boxes: withoutOwnGrowth(old.boxes, now.edits, old.edits) },
    heads,
    feet,
    beside,
    ...(arriving && {
      arriving: arriving.height,
      arrivesAt: high - arriving.top,
      inColumn: arriving.inColumn,
      arrivingRows: arriving.rows,
    }),
    geom,
    obstacles: boxes.obstacles,
    tables: [...(boxes.tables ?? []), ...tablesOn(page.objects, own, { before: old, geom })],
    fields: fields.map(({ rect }) => rect),
    things: thingsOn(page),
  };
  const linesOf = rememberedLines(source, page, geom);
  const flowWith = async (notes?: NotesMove) => {
    const flowOf = async (more?: Pick<FlowInputs, 'held' | 'parted'>) => {
      const flow = pageFlow({ ...inputs, notes, ...more });
      const lines = await linesOf(flow.leaving.map(({ block }) => block));
      const leaving = flow.leaving.length ? partedParagraphs(page, flow, lines, geom) : flow.leaving;
      return { flow: { ...flow, leaving }, lines };
    };
    let flowed = await flowOf();
    // What stands above a text stays with its first lines: of one that has changed, only these tell how many fit.
    const known = flowed.flow.leaving.filter(({ block, staying }) => staying && now.boxes.has(block.key));
    const parted = new Map(known.map(({ block, staying }) => [block.key, staying]));
    if (parted.size) flowed = await flowOf({ parted });
    const pictures = await leavingPictures(page, source, flowed.flow);
    if (pictures.held.size) flowed = await flowOf({ parted, held: pictures.held });
    return { ...flowed, pictures: pictures.taken };
  };
  const arrivedBeside = arrivedOn(app.get(documentState).pages, page, geom, neighbours);
  const drawingsBeside = () => Promise.all(neighbours.map(index => drawingsAndTables(source, index)));
  const zoneMoves = await markMoves(corrected, page.redactions);
  const { places: zonePlaces, gone: goneNow } = await markPlaces(corrected, page.redactions, zoneMoves);
  rememberGone(page, goneNow);
  const sought = [page, ...app.get(documentState).pages].flatMap(goneWords);
  const isFollowed = (zone: Rect) => zonePlaces.has(String(zone)) || zoneMoves.has(String(zone));
  return {
    ...(await flowWithNotes(
      { page, before, inputs, linesOf, coming: arriving?.notes ?? [], drawingsBeside, arrivedBeside },
      flowWith,
    )),
    onPage: {
      links: onIt,
      within: await wordMoves(corrected, linked),
      pieces: new Map(marks.flat()),
      fields,
      zoneMoves,
      zonePlaces,
      pasted: await pastedWords(corrected, sought),
      bared: await baredTexts(source, page, before, blocks, now.boxes, isFollowed),
    },
  };
}

/** As they stand on their page. Each paragraph is asked for once. */
export function rememberedLines(source: DocumentSource, page: PageRef, geom: PageGeom): LinesOnPage {
  const arrived = new Map(arrivedObjects(page, geom).map(object => [object.id, object]));
  const known = new Map<string, Promise<readonly WrittenLine[]>>();
  async function read(block: TextBlock): Promise<readonly WrittenLine[]> {
    const object = arrived.get(block.key);
    if (object) return arrivedLines(arrivedText(object, geom));
    const edit = withoutPush(makeEdit(block, editOf(page, block), {}));
    return (await editedLines(source, page.pageIndex, edit)) ?? [];
  }
  return async blocks => {
    for (const block of blocks) if (!known.has(block.key)) known.set(block.key, read(block));
    return new Map(await Promise.all(blocks.map(async ({ key }) => [key, (await known.get(key)) ?? []] as const)));
  };
}
