/*
 * Works out the column a printed paragraph stands in and aligns the paragraph within it. Setting
 * an alignment first measures that room from the neighbours on the page, then rewrites the edit
 * with a style, an offset and a width to match. The measuring is separate from the rewriting so
 * that applying a personal style can use both too. A place or width that the user has chosen is
 * respected: then only the alignment changes.
 */
import { textColumn } from '../../../../core/advancedEditor/layout/textColumn';
import { dot, moveAlong } from '../../../../core/geometry/geometry';
import { extentOf } from '../../../../core/text/edits/lines/room';
import type { EditStyle, TextEdit } from '../../../../core/text/edits/textEdit';
import type { TextBlock } from '../../../../core/text/lines/textBlocks';
import { makeEdit } from '../../../pdf/editing/pageEditing';
import { sizeIn } from '../../../pdf/opening/source';
import { paragraphsOf, readParagraphs } from '../../../state/advancedEditor/readParagraphs';
import { documentState, sourceLookup } from '../../../state/document/document';
import type { AppWindow } from '../../../window/appWindow';
import { directionsOf } from '../../textEditing/textPlace';
import { restyled } from '../../textEditing/typeParagraph';
import { presentParagraph } from './presentParagraph';
import { rewriteParagraph } from './setParagraph';

export type Align = NonNullable<EditStyle['align']>;

/** Seen from the left edge of the printed paragraph, in points. */
export interface AlignRoom {
  /**
   * Negative when the column begins to the left of the print: print at 100 in a column from 50
   * gives -50.
   */
  from: number;
  width: number;
}

/** Where a paragraph is aligned. Nothing for one that is as wide as its column. */
export function alignRoom(app: AppWindow, pageId: string, block: TextBlock): AlignRoom | null {
  const page = app.get(documentState).pages.find(({ id }) => id === pageId);
  const source = page && app.get(sourceLookup)(page.sourceId);
  const { view } = (page && sizeIn(source, page)) ?? {};
  if (!page || !source || !view) return null;
  // All positions are taken along the text's own directions, so rotated text is measured in the
  // same way as upright text.
  const { along, down } = directionsOf(block);
  // The extent of a block along its lines and across them. Lines from 72 with width 100 and from
  // 80 with width 200 span 72 to 280. The second direction is negated, so it grows upwards, and
  // the margins added there scale with the font size.
  const seen = ({ lines, fontSize }: TextBlock) => {
    const lefts = lines.map(({ origin }) => dot(origin, along));
    const heights = lines.map(({ origin }) => -dot(origin, down));
    return {
      along: [Math.min(...lefts), Math.max(...lines.map(({ width }, index) => (lefts[index] ?? 0) + width))] as const,
      perp: [Math.min(...heights) - 0.21 * fontSize, Math.max(...heights) + 0.72 * fontSize] as const,
      lines: lines.length,
    };
  };
  // Only other paragraphs with text and nearly the same angle can bound the column. When the page
  // has not been read, the list is empty.
  const others = (paragraphsOf(app.get(readParagraphs), page) ?? []).filter(
    ({ key, angle, flowText }) => key !== block.key && Math.abs(angle - block.angle) < 1 && flowText.trim(),
  );
  const own = seen(block);
  const [from, to] = textColumn(own, others.map(seen), extentOf(view, along));
  const [left, right] = own.along;
  // Less than a point free on both sides leaves no room to move in, so null is returned.
  return left - from < 1 && to - right < 1 ? null : { from: from - left, width: to - from };
}

/** Aligned in its column: a heading of one line would go nowhere within its own width. */
export function aligned(edit: TextEdit, block: TextBlock, align: Align, room: AlignRoom | null): TextEdit {
  const { along } = directionsOf(block);
  // How far the edit has already shifted the paragraph along its lines.
  const moved = dot(edit.offset, along);
  // A width equal to the room's comes from an earlier alignment here, not from the user, so the
  // paragraph may be placed anew.
  const isPlacedHere = edit.width !== undefined && room && Math.abs(edit.width - room.width) < 0.01;
  // The user has given it another place or width.
  if ((edit.width !== undefined || Math.abs(moved) > 0.01) && !isPlacedHere) return restyled(block, edit, { align });
  // Choosing the printed alignment again can drop the override, but only if the column begins
  // within a point of the print.
  const isAsPrinted = align === block.align && Math.abs(room?.from ?? 0) < 1;
  const placed = restyled(block, edit, { align: isAsPrinted ? undefined : align });
  const isWide = room && !isAsPrinted;
  // Subtracting the earlier shift keeps repeated use from adding up. With a room from -50, the
  // first alignment shifts by -50 - 0, and the next by -50 - (-50), which is 0. Back as printed,
  // the shift is undone and the width removed.
  return makeEdit(block, placed, {
    offset: moveAlong(edit.offset, along, (isWide ? room.from : 0) - moved),
    width: isWide ? room.width : undefined,
  });
}

export function setAlign(app: AppWindow, align: Align) {
  const { pageId, block } = app.get(presentParagraph) ?? {};
  // Measured once, before the rewrite, from the printed block and not from the edit.
  const room = pageId && block ? alignRoom(app, pageId, block) : null;
  rewriteParagraph(app, (edit, block) => aligned(edit, block, align, room));
}
