// The footnotes of a page: they go with the text that refers to them, and that ends above them.
import type { AddedShape } from '../../../../core/addedObjects/addedObject';
import { arrivedBlock, arrivedObjects, arrivedText } from '../../../../core/advancedEditor/layout/arrivedTexts';
import type { PageGeom } from '../../../../core/advancedEditor/layout/boxObjects';
import { bandsWithColumns, sharesColumn } from '../../../../core/advancedEditor/layout/columns';
import {
  heightOfNotes,
  isContinuedNote,
  isContinuedRule,
  type LeavingNote,
} from '../../../../core/advancedEditor/layout/continuation';
import { ABOVE_NOTE, feetOf, footnotesAt, textMargins } from '../../../../core/advancedEditor/layout/feet';
import {
  floorAbove,
  footnotesIn,
  leavingNotes,
  marksIn,
  type NoteReference,
  type NotesMove,
  type NoteText,
  notesMove,
  notesStaying,
  type PageNotes,
  ruleAbove,
} from '../../../../core/advancedEditor/layout/footnotes';
import { type LinesOf, leavingLines } from '../../../../core/advancedEditor/layout/leavings';
import type { FlowInputs } from '../../../../core/advancedEditor/layout/pageFlow';
import { type Extents, extentsAt } from '../../../../core/advancedEditor/layout/pushes';
import { standing } from '../../../../core/advancedEditor/layout/standing';
import { risenFeet } from '../../../../core/advancedEditor/layout/textEnds';
import type { Pages } from '../../../../core/document/pageList';
import type { PageRef } from '../../../../core/document/pageRef';
import type { PrintedDrawing } from '../../../../core/pageObjects/printedDrawings';
import { editOf, makeEdit } from '../../../../core/text/edits/makeEdit';
import type { TextBlock } from '../../../../core/text/lines/textBlocks';
import type { FlowedPage } from '../../../state/advancedEditor/textFlow';
import { leavingLook } from './leavingLook';

/** The lines of paragraphs of a page, by their keys. */
export type LinesOnPage = (blocks: readonly TextBlock[]) => Promise<LinesOf>;

type Flowed = Omit<FlowedPage, 'onPage'>;

interface NotedPage {
  page: PageRef;
  /** As it was when the editor was opened. */
  before?: PageRef | undefined;
  inputs: FlowInputs;
  linesOf: LinesOnPage;
  /** Footnotes that come from the page before. */
  coming: readonly LeavingNote[];
  /** Of the pages before and after. */
  drawingsBeside(): Promise<readonly (readonly PrintedDrawing[])[]>;
  /** The first notes that have come to these: their own were numbered on after them. */
  arrivedBeside: readonly (string | undefined)[];
}

/** Those that have come from another page, as paragraphs of this one. */
export const arrivedNotes = (page: PageRef, geom: PageGeom): TextBlock[] =>
  arrivedObjects(page, geom)
    .filter(isContinuedNote)
    .map(object => arrivedBlock(object, geom, 0));

/** Of pages of one file, by their places there: the first note that has come to each. */
export const arrivedOn = (pages: Pages, { sourceId }: PageRef, geom: PageGeom, indexes: readonly number[]) =>
  indexes.map(index => {
    const page = pages.find(page => page.sourceId === sourceId && page.pageIndex === index);
    return page && arrivedNotes(page, geom)[0]?.flowText;
  });

/** So often the end of the text is halved between where it surely fits and where it doesn't. */
const TRIES = 5;

/**
 * Notes go with their references, and the text ends as low as it can: the notes of all that stays have their room below it.
 */
export async function flowWithNotes(
  noted: NotedPage,
  flowWith: (notes?: NotesMove) => Promise<Flowed>,
): Promise<Flowed> {
  const { page, inputs, coming } = noted;
  const { geom } = inputs;
  const isPlain = !coming.length && !arrivedNotes(page, geom).length;
  const plain = isPlain ? await flowWith() : undefined;
  if (plain && !plain.flow.leaving.length) return plain;
  const own = await notesOn(noted);
  if (!own) return plain ?? flowWith();

  const { notes, area, rule } = own;
  const arriving = heightOfNotes(coming);
  const floorOf = (staying: number) => floorAbove(own, staying, arriving);
  const flowTo = (floor: number, staying = notes.length) =>
    flowWith(notesMove(own, { staying, arriving, floor }, geom));
  const stayingIn = ({ flow, lines }: Flowed) => notesStaying(own, flow.leaving, lines) ?? notes.length;
  let floor = floorOf(notes.length);
  if (plain && stayingIn(plain) === notes.length) return plain;
  // Text that ended a little higher may have its room there: then its notes stay, too.
  let staying = stayingIn(await flowTo(floor));

  async function fits(lower: number) {
    const count = stayingIn(await flowTo(lower));
    if (floorOf(count) < lower - 0.01) return false;
    [floor, staying] = [lower, count];
    return true;
  }
  let tooLow = floorOf(staying);
  if (tooLow > floor && !(await fits(tooLow)))
    for (let at = 0; at < TRIES; at++) {
      const middle = (floor + tooLow) / 2;
      if (!(await fits(middle))) tooLow = middle;
    }

  const flowed = await flowTo(floor, staying);
  const leaving = [...flowed.flow.leaving, ...leavingNotes(own, staying)];
  const { down, rule: moved } = notesMove(own, { staying, arriving, floor }, geom);
  const foot = {
    end: staying ? (notes[0]?.top ?? 0) + down : area.end,
    hasRule: !!rule,
    restarts: coming.some(({ area, mark }) => area.restarts || notes.some(note => note.mark === mark)),
  };
  const goneRule = moved?.isGone && 'id' in moved.of ? moved.of.id : undefined;
  const noteLines = await noted.linesOf(notes.map(({ text }) => text.block));
  return {
    ...flowed,
    flow: { ...flowed.flow, leaving, foot, goneRule },
    lines: new Map([...flowed.lines, ...noteLines]),
    notes: { own, staying },
  };
}

/** Nothing where the page has no notes, and gets none. */
export async function notesOn(noted: NotedPage): Promise<PageNotes | undefined> {
  const { page, before, inputs, linesOf, coming, drawingsBeside, arrivedBeside } = noted;
  const { blocks, geom, feet, heads = [], beside = [], drawings = [] } = inputs;
  const arrived = arrivedNotes(page, geom);
  const all = [...blocks, ...arrived];
  const { notes: found, rule: printedRule } = footnotesAt(all, geom, feet, beside, drawings);
  const printed = found.filter(block => blocks.includes(block));
  const texts = await textsOf(printed, { page, inputs, linesOf });
  const rule = printedRule ?? page.objects.find((object): object is AddedShape => isContinuedRule(object));

  const [low, high] = extentsAt(geom.view, geom.rotation).perp;
  const margins = textMargins(all, geom, new Set([...heads, ...feet]), beside, drawings);
  const floor = high - low - margins.bottom;
  // Those that have come stand above the page's own, wherever these were printed.
  const [lowest, highest] = [printed.at(-1) ?? found.at(-1) ?? arrived.at(-1), printed[0] ?? found[0]];
  if (!lowest) return coming[0] && { ...NO_NOTES, area: coming[0].area, floor };
  const end = high - extentsAt(lowest.bbox, geom.rotation).perp[0] - lettersOf(lowest, geom) + lowest.lineSpacing;
  const top = highest ? high - extentsAt(highest.bbox, geom.rotation).perp[1] : end;
  const above = rule && ruleAbove(printedRule ? top : (texts[0]?.lines[0]?.top ?? top), rule, geom);
  const gap = arrived.length ? (above?.above ?? 0) + ABOVE_NOTE : Math.max(0, top - floor);
  const notes = footnotesIn(texts, end);
  // Below one that has come, the page's own may have been numbered on, and saved so.
  const first = arrived.length ? texts[0]?.text : printed[0]?.flowText;
  const restarts = printed.length > 0 && isNumberedAnew(first, inputs, await drawingsBeside(), arrivedBeside);
  return {
    notes,
    references: referencesOn(page, inputs),
    area: { end, gap, rule: above, restarts },
    floor: printed.length ? end : Math.max(floor, end),
    rule,
    isNew: arrived.some(({ key }) => !!before && !before.objects.some(({ id }) => id === key)),
    areHeld:
      areMixed(texts) || areInColumn(inputs, texts) || (restarts && notes.some(({ mark }) => mark && !/\d/.test(mark))),
  };
}

const NO_NOTES = { notes: [], references: [], areHeld: false };

/** How high its letters are. */
function lettersOf({ bbox, lines, lineSpacing }: TextBlock, { rotation }: PageGeom) {
  const [bottom, top] = extentsAt(bbox, rotation).perp;
  return top - bottom - (lines.length - 1) * lineSpacing;
}

/** The texts that hold the notes of a page, as they stand now, from above. */
async function textsOf(
  printed: readonly TextBlock[],
  { page, inputs, linesOf }: Pick<NotedPage, 'page' | 'inputs' | 'linesOf'>,
): Promise<NoteText[]> {
  const { geom, now, before } = inputs;
  const lines = await linesOf(printed);
  const grown = risenFeet(standing(printed, now), standing(printed, before));
  const high = extentsAt(geom.view, geom.rotation).perp[1];
  const own = printed.map((block): NoteText => {
    const edit = makeEdit(block, editOf(page, block), {});
    const written = lines.get(block.key) ?? [];
    const { perp } = extentsAt([...edit.offset, ...edit.offset], geom.rotation);
    const printedTop = high - extentsAt(block.bbox, geom.rotation).perp[1];
    const top = printedTop - perp[0] + (edit.style?.pushed ?? 0) + (grown.get(block.key) ?? 0);
    const height = (written.at(-1)?.down ?? 0) + lettersOf(block, geom);
    const placed = leavingLines({ block, top, height }, edit, written, geom);
    return { block, ...leavingLook([])(block, edit, 0), width: 0, lines: placed };
  });
  const arrived = arrivedObjects(page, geom)
    .filter(isContinuedNote)
    .map((object): NoteText => ({ block: arrivedBlock(object, geom, 0), ...arrivedText(object, geom) }));
  return [...arrived, ...own]
    .filter(({ text, lines }) => text.trim() && lines.length)
    .map(text => ({ ...text, width: Math.max(...text.lines.map(({ width }) => width)) }))
    .sort((a, b) => (a.lines[0]?.top ?? 0) - (b.lines[0]?.top ?? 0));
}

/** Where the text of the page refers to notes. */
function referencesOn(page: PageRef, { blocks, heads, feet, geom }: FlowInputs) {
  const arrived = arrivedObjects(page, geom)
    .filter(object => !isContinuedNote(object))
    .flatMap(object => marksIn(arrivedText(object, geom)).map(mark => ({ ...mark, key: object.id })));
  const printed = blocks.filter(({ key }) => !heads?.has(key) && !feet.has(key));
  return [...arrived, ...referencesIn(page, printed)];
}

export const referencesIn = (page: PageRef, blocks: readonly TextBlock[]): NoteReference[] =>
  blocks.flatMap(block => {
    const text = leavingLook([])(block, makeEdit(block, editOf(page, block), {}), 0);
    return marksIn(text).map(mark => ({ ...mark, key: block.key }));
  });

/** In points. */
const SAME_LINE = 3;

/** Numbers stand beside the lines of one text: nobody could part it. */
const areMixed = (texts: readonly NoteText[]) =>
  texts.some(({ lines: [first] }, at) => (first?.top ?? 0) < (texts[at - 1]?.lines.at(-1)?.top ?? 0) - SAME_LINE);

/** Under one of several columns, notes make no room for the text beside them. Those under all of them do. */
function areInColumn({ blocks, heads, feet, now, geom }: FlowInputs, notes: readonly NoteText[]) {
  const body = standing(
    blocks.filter(({ key, flowText }) => !heads?.has(key) && !feet.has(key) && flowText.trim()),
    now,
  );
  const places = notes.map(({ block }) => extentsAt(block.bbox, geom.rotation));
  return bandsWithColumns(body).some(columns => {
    const texts = columns.filter(column => column.some(({ isText }) => isText));
    const isUnder = (note: Extents, column: readonly Extents[]) =>
      column.some(text => sharesColumn(text, note)) || column.every(({ perp: [low] }) => low > note.perp[1]);
    const isUnderAll = (note: Extents) => texts.every(column => isUnder(note, column));
    return texts.length > 1 && !places.some(isUnderAll);
  });
}

/** The pages beside it begin with the same number or sign. */
function isNumberedAnew(
  first: string | undefined,
  { blocks, beside = [], geom }: FlowInputs,
  drawingsBeside: readonly (readonly PrintedDrawing[])[],
  arrivedBeside: NotedPage['arrivedBeside'],
) {
  const markOf = (note = '') => /^\W*?(\d+|[*†‡]+)/u.exec(note)?.[1];
  const own = markOf(first);
  const marks = beside.flatMap((others, at) => {
    const drawings = drawingsBeside[at] ?? [];
    const { notes } = footnotesAt(others, geom, feetOf(others, geom, [blocks], drawings), [blocks], drawings);
    return markOf(arrivedBeside[at] ?? notes[0]?.flowText) ?? [];
  });
  return marks.length > 0 && marks.every(mark => mark === own);
}
