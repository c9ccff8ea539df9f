import { NOTE_MARK } from '../../../../core/advancedEditor/layout/feet';
import type { PageRef } from '../../../../core/document/pageRef';
import { editOf, makeEdit } from '../../../../core/text/edits/makeEdit';
import type { TextBlock } from '../../../../core/text/lines/textBlocks';
import { type FlowedPage, textFlow } from '../../../state/advancedEditor/textFlow';
import { documentState } from '../../../state/document/document';
import type { AppWindow } from '../../../window/appWindow';
import { isRaised, looksOf } from '../../textEditing/letterLooks';

/** The ids of pages whose footnotes stay while the text that refers to them goes to the next one. */
export function partedNotes(app: AppWindow): ReadonlySet<string> {
  const { pages: changed, arrivals } = app.get(textFlow);
  const byId = new Map(app.get(documentState).pages.map(page => [page.id, page]));
  const parted = [...new Map([...changed, ...arrivals])].flatMap(([id, flowed]) => {
    const page = byId.get(id);
    const haveGone = flowed.flow.leaving.some(({ notes }) => notes);
    return page && !haveGone && marksLeaving(page, flowed).some(mark => hasNote(flowed, mark)) ? id : [];
  });
  return new Set(parted);
}

const marksLeaving = (page: PageRef, { flow, lines }: FlowedPage) =>
  flow.leaving.flatMap(({ block, staying }) => {
    const edit = makeEdit(block, editOf(page, block), {});
    const from = lines.get(block.key)?.[staying]?.start ?? Infinity;
    return looksOf(edit, block).flatMap(({ start, end, style }) => {
      const text = edit.text.slice(start, end).trim();
      return start >= from && isRaised(style) && NOTE_MARK.test(text) ? text : [];
    });
  });

const hasNote = ({ flow: { blocks, feet } }: FlowedPage, mark: string) =>
  blocks.some(
    ({ key, text }: TextBlock) =>
      feet.has(key) && text.split('\n').some(line => line.startsWith(mark) && !/^\d/.test(line.slice(mark.length))),
  );
