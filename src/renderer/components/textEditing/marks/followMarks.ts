// Loaded once a text is changed on a page with marks.
import type { PageRef } from '../../../../core/document/pageRef';
import type { Matrix, Point, Rect } from '../../../../core/geometry/geometry';
import { addNewRedactions, replaceRedactions } from '../../../../core/redaction/zones';
import type { TextBlock } from '../../../../core/text/lines/textBlocks';
import { baredTexts } from '../../../pdf/editing/baredTexts';
import { type ChangedText, changedText, followZones, placesOfAdded } from '../../../pdf/editing/followWords';
import { editBox, editOf, pageTextBlocks } from '../../../pdf/editing/pageEditing';
import { documentState, sourceLookup } from '../../../state/document/document';
import { setNotice } from '../../../state/frame/status';
import { goneWords, rememberGone } from '../../../state/redaction/goneWords';
import { marksWidened } from '../../../state/typing/marksOnWords';
import type { AppWindow } from '../../../window/appWindow';
import { marksNow, putMarks } from './marksNow';

/** Brings a text that runs up, down or back to run to the right. */
function turnOf({ angle }: TextBlock): Matrix | undefined {
  const quarters = Math.round(angle / 90);
  const [cos, sin] = [
    [1, 0],
    [0, 1],
    [-1, 0],
    [0, -1],
  ][(quarters + 4) % 4] as unknown as Point;
  return quarters ? [cos, -sin, sin, cos, 0, 0] : undefined;
}

/**
 * Marks go with their words, those for redaction also into another text. Where one can't be followed that is to be
 * redacted, all of its text is marked. `before` has them all on their words.
 */
export async function followMarks(app: AppWindow, before: PageRef, page: PageRef) {
  const source = app.get(sourceLookup)(page.sourceId);
  if (!source) return;
  const { id, pageIndex, textEdits, redactions } = page;
  const [blocks, ...found] = await Promise.all([
    pageTextBlocks(source, pageIndex),
    ...textEdits.map(async edit => [edit.id, await editBox(source, pageIndex, edit)] as const),
  ]);
  const boxes = new Map(found.flatMap(([key, box]) => (box ? [[key, box] as [string, Rect]] : [])));
  const texts: ChangedText[] = [];
  for (const block of blocks) {
    const [was, is] = [editOf(before, block), editOf(page, block)];
    if (JSON.stringify(was) === JSON.stringify(is)) continue;
    const stood = was ? await editBox(source, pageIndex, was) : block.bbox;
    const stands = is ? (boxes.get(is.id) ?? (is.text ? undefined : stood)) : block.bbox;
    if (stood && stands) texts.push(changedText(source, [before, page], [stood, stands], turnOf(block)));
  }

  const marks = await marksNow(before, page, texts);
  if (marks.quads.size || marks.points.size || marks.links.size) app.doc.correct(pages => putMarks(pages, page, marks));

  const followed = new Map<Rect, readonly Rect[]>();
  for (const text of texts) {
    const { places, gone } = await followZones(text, redactions);
    for (const [zone, there] of places) followed.set(zone, there);
    rememberGone(page, gone);
  }
  const sought = [...new Set([page, ...app.get(documentState).pages].flatMap(goneWords))];
  const pasted: Rect[] = [];
  if (sought.length)
    for (const { turn, words } of texts) if (!turn) pasted.push(...placesOfAdded(...(await words()), sought));
  const bared = [...(await baredTexts(source, page, before, blocks, boxes, zone => followed.has(zone))).values()];
  if (!bared.length && !followed.size && !pasted.length) return;
  const isMeant = (other: PageRef) =>
    other.id === id &&
    other.textEdits === textEdits &&
    (pasted.length > 0 || other.redactions.some(zone => redactions.includes(zone)));
  app.doc.correct(pages => {
    if (!pages.some(isMeant)) return pages;
    const moved = [...followed].reduce((all, [zone, places]) => replaceRedactions(all, id, [zone], places), pages);
    return addNewRedactions(moved, id, [...pasted, ...bared]);
  });
  if (bared.length) setNotice(app, marksWidened);
}
