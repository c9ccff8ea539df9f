import type { Replaced } from '../../../../core/advancedEditor/textRules/countedItems';
import {
  itemAfter,
  itemEnded,
  itemsStruck,
  markTyped,
  type TextsAround,
} from '../../../../core/advancedEditor/textRules/lists';
import { textNow } from '../../../state/advancedEditor/listItems';
import { paragraphsOf, readParagraphs } from '../../../state/advancedEditor/readParagraphs';
import { documentState } from '../../../state/document/document';
import { replaceLetters } from '../../../state/typing/letterLooks';
import { type TypedParagraph, textEditing } from '../../../state/typing/textEditing';
import type { Span } from '../../../state/typing/typedHistory';
import type { AppWindow } from '../../../window/appWindow';
import { type Rewritten, rewriteTyped } from '../../textEditing/typeParagraph';

function textsAround(app: AppWindow, { pageId, block }: TypedParagraph): TextsAround {
  const page = app.get(documentState).pages.find(({ id }) => id === pageId);
  const blocks = (page && paragraphsOf(app.get(readParagraphs), page)) ?? [];
  const at = blocks.findIndex(({ key }) => key === block.key);
  const [above, below] = [blocks[at - 1], blocks[at + 1]].map(other => page && other && textNow(page, other));
  return at < 0 ? {} : { above, below, printed: block.flowText };
}

function replaceAll(app: AppWindow, changes: readonly Replaced[] | null | undefined, how?: Rewritten) {
  const last = changes?.at(-1);
  if (!changes || !last) return false;
  rewriteTyped(
    app,
    (edit, block) =>
      changes.reduce((edit, { start, end, added }) => replaceLetters(edit, block, [start, end], added), edit),
    { placeOf: () => last.start + last.added.length, ...how },
  );
  return true;
}

/** Enter in a list begins its next item. Answers false elsewhere. */
export function goOnInList(app: AppWindow) {
  const { typed } = app.get(textEditing);
  const { edit, selected } = typed?.history.present ?? {};
  const changes = typed && edit && selected && itemAfter(edit.text, selected, textsAround(app, typed));
  const { start = 0, added = '' } = changes?.at(-1) ?? {};
  return replaceAll(app, changes, { given: [start + 1, start + Math.max(1, added.length)] });
}

/** Who types the mark of the item himself, as on the paper before him, has it once. */
export function keepTypedMark(app: AppWindow) {
  const { edit, selected, given } = app.get(textEditing).typed?.history.present ?? {};
  if (!edit || !selected || !given || given[0] === given[1]) return;
  const changes = markTyped(edit.text, given, selected[1]);
  replaceAll(app, changes, { given: [0, 0], placeOf: at => at - (given[1] - given[0]) });
}

/** Backspace takes the number of an item as one. Answers false elsewhere. */
export function endItem(app: AppWindow) {
  const { edit, selected } = app.get(textEditing).typed?.history.present ?? {};
  return replaceAll(app, edit && selected && itemEnded(edit.text, selected));
}

/** Items count on without those that are deleted. Answers false elsewhere. */
export function strikeItems(app: AppWindow, part: Span) {
  const { edit } = app.get(textEditing).typed?.history.present ?? {};
  return replaceAll(app, edit && itemsStruck(edit.text, part));
}
