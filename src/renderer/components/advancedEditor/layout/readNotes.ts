// The footnotes of a page as they are now.
import { loadFaces } from '../../../../core/addedObjects/textRuns';
import { arrivedObjects, isAddedFor } from '../../../../core/advancedEditor/layout/arrivedTexts';
import { isContinuedNote, type LeavingNote } from '../../../../core/advancedEditor/layout/continuation';
import { feetOf, headsOf } from '../../../../core/advancedEditor/layout/feet';
import type { Footnote, PageNotes } from '../../../../core/advancedEditor/layout/footnotes';
import { markBegins } from '../../../../core/advancedEditor/layout/noteNumbers';
import { partsOfNotes } from '../../../../core/advancedEditor/layout/notesAlong';
import type { PageRef } from '../../../../core/document/pageRef';
import { editOf, makeEdit } from '../../../../core/text/edits/makeEdit';
import { pageTextBlocks } from '../../../pdf/editing/pageEditing';
import { sizeIn } from '../../../pdf/opening/source';
import { documentState, sourceLookup } from '../../../state/document/document';
import { textStyles } from '../../../state/typing/textStyles';
import type { AppWindow } from '../../../window/appWindow';
import { rememberedLines } from './flowedPage';
import { leavingLook } from './leavingLook';
import { arrivedNotes, arrivedOn, notesOn } from './pageNotes';
import { drawingsAndTables, geomOf } from './printedPages';

/** Nothing of a page that was added for text: it has no notes of its own. */
export async function readNotes(app: AppWindow, page: PageRef) {
  // An unknown file or page size gives undefined, as does a page added for text, before anything
  // of the file is read.
  const source = app.get(sourceLookup)(page.sourceId);
  const size = sizeIn(source, page);
  if (!source || !size) return undefined;
  const geom = geomOf(size, page);
  const arrived = arrivedObjects(page, geom);
  if (isAddedFor(arrived, source)) return undefined;
  const { pageIndex } = page;
  // At the ends of the file one side drops out: for page 0 the indexes are -1 and 1, and only 1
  // has a size. Neighbours of another size stay in.
  const neighbours = [pageIndex - 1, pageIndex + 1].filter(index => source.sizes[index]);
  // The faces of arrived texts are only waited for: each yields an empty list, which lands at the
  // end of beside. With two neighbours and three arrived texts, beside has five entries, the last
  // three empty, so the first ones still match the order of neighbours.
  const [blocks, drawings, ...beside] = await Promise.all([
    pageTextBlocks(source, pageIndex),
    drawingsAndTables(source, pageIndex),
    ...neighbours.map(index => pageTextBlocks(source, index)),
    ...arrived.map(({ style, spans }) => loadFaces(style, spans).then(() => [])),
  ]);
  // Comes after the wait above, so the faces of the arrived texts are loaded by now.
  const notes = arrivedNotes(page, geom);
  // Arrived notes count as feet by their key, whether or not feetOf finds them among the blocks.
  const feet = new Set([...feetOf([...blocks, ...notes], geom, beside, drawings), ...notes.map(({ key }) => key)]);
  // One empty record serves as both now and before, so the inputs show no edits and no moved
  // boxes.
  const asPrinted = { edits: [], boxes: new Map() };
  const inputs = {
    ...{ blocks, drawings, beside, geom, feet, heads: headsOf(blocks, geom, beside) },
    ...{ now: asPrinted, before: asPrinted, obstacles: [] },
  };
  const linesOf = rememberedLines(source, page, geom);
  const arrivedBeside = arrivedOn(app.get(documentState).pages, page, geom, neighbours);
  // Passed as a function, so that the drawings of the neighbours are read only if it is called.
  const drawingsBeside = () => Promise.all(neighbours.map(index => drawingsAndTables(source, index)));
  return { blocks, geom, own: await notesOn({ page, inputs, linesOf, coming: [], drawingsBeside, arrivedBeside }) };
}

export type NotedPage = NonNullable<Awaited<ReturnType<typeof readNotes>>>;

/** Of a page by its place in the document. */
export type ReadNotes = (index: number) => Promise<NotedPage | undefined>;

/** A note by itself, as it looks on its page. */
export function asLeaving(app: AppWindow, page: PageRef, note: Footnote, { area }: PageNotes): LeavingNote | undefined {
  const { block, lines } = note.text;
  // A continued note keeps the text it has here; any other gets its look from an edit made with no
  // further changes.
  const look = isContinuedNote({ id: block.key })
    ? note.text
    : leavingLook(app.get(textStyles).installed)(block, makeEdit(block, editOf(page, block), {}), 0);
  // The note is the only part and starts at 0, so the first result is the one for it; without a
  // result this is undefined.
  return partsOfNotes({ area, parts: [note] }, { look, lines, start: 0 })[0]?.text;
}

/** A note without its mark. */
export const bodyIn = (text: string, mark: string) => text.slice((markBegins(text, mark) ?? 0) + mark.length).trim();

export const bodyOf = ({ mark, text: { text, lines }, from, to }: Footnote) =>
  bodyIn(text.slice(lines[from]?.start, lines[to - 1]?.end), mark);
