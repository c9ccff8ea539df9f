// Loaded once a text is changed on a page with marks.
import type { PageRef } from '../../../core/document/pageRef';
import type { Rect } from '../../../core/geometry/geometry';
import { addNewRedactions, replaceRedactions } from '../../../core/redaction/zones';
import { baredTexts } from '../../pdf/editing/baredTexts';
import { type ChangedText, changedText, followWords, placesOfAdded } from '../../pdf/editing/followWords';
import { editBox, editOf, pageTextBlocks } from '../../pdf/editing/pageEditing';
import { documentState, sourceLookup } from '../../state/document/document';
import { setNotice } from '../../state/frame/status';
import { goneWords, rememberGone } from '../../state/redaction/goneWords';
import { marksWidened } from '../../state/redaction/markedWords';
import type { AppWindow } from '../../window/appWindow';

/**
 * Marks go with their words, also into another text. Where one can't be followed, all of its text is marked. `before` has
 * them all under their marks.
 */
export async function followMarks(app: AppWindow, before: PageRef, page: PageRef) {
  const source = app.get(sourceLookup)(page.sourceId);
  if (!source) return;
  const { id, pageIndex, textEdits, redactions } = page;
  const [blocks, ...standing] = await Promise.all([
    pageTextBlocks(source, pageIndex),
    ...textEdits.map(async edit => [edit.id, await editBox(source, pageIndex, edit)] as const),
  ]);
  const boxes = new Map(standing.flatMap(([key, box]) => (box ? [[key, box] as [string, Rect]] : [])));
  const changed: ChangedText[] = [];
  for (const block of blocks) {
    const [was, is] = [editOf(before, block), editOf(page, block)];
    if (JSON.stringify(was) === JSON.stringify(is)) continue;
    const stood = was ? await editBox(source, pageIndex, was) : block.bbox;
    const stands = is ? boxes.get(is.id) : block.bbox;
    if (stands || is?.text === '')
      changed.push(await changedText(source, [before, page], [stood ?? block.bbox, stands]));
  }
  const found = changed.map(text => followWords(text, redactions));
  const followed = new Map(found.flatMap(({ places }) => [...places]));
  rememberGone(
    page,
    found.flatMap(({ gone }) => gone),
  );
  const sought = [...new Set([page, ...app.get(documentState).pages].flatMap(goneWords))];
  const pasted = changed.flatMap(({ before, now }) => placesOfAdded(before, now, sought));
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
