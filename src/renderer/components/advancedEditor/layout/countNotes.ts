import { replaceSpans } from '../../../../core/advancedEditor/changes/replaceInTexts';
import { marksIn, type PageNotes } from '../../../../core/advancedEditor/layout/footnotes';
import type { PageRef } from '../../../../core/document/pageRef';
import { setTextEdit } from '../../../../core/opening/pageEdits';
import { editOf, makeEdit } from '../../../../core/text/edits/makeEdit';
import type { TextBlock } from '../../../../core/text/lines/textBlocks';
import type { FlowedPage } from '../../../state/advancedEditor/textFlow';
import { replaceLetters } from '../../textEditing/letterLooks';

/** A number in a paragraph or an added text of a page. */
interface Numbered {
  key: string;
  at: number;
  mark: string;
  by: string;
}

/** The notes that stay on a page, and what refers to them, with numbers that follow those of `before` others. */
export function countNotes(page: PageRef, { notes, flow }: FlowedPage, before: number): PageRef {
  if (!notes) return page;
  const { own, staying } = notes;
  const places = own.notes.slice(0, staying).flatMap((note, at) => placesOf(note, own, String(before + at + 1)));
  return places
    .sort((a, b) => b.at - a.at)
    .reduce((page, place) => {
      const block = flow.blocks.find(({ key }) => key === place.key);
      return block ? inParagraph(page, block, place) : inObject(page, place);
    }, page);
}

function placesOf({ mark, text, from }: PageNotes['notes'][number], { references }: PageNotes, by: string): Numbered[] {
  const at = text.text.indexOf(mark, text.lines[from]?.start ?? 0);
  const reference = references.find(other => other.mark === mark);
  if (!/^\d+$/.test(mark) || !reference) return [];
  return [
    { key: text.block.key, at, mark, by },
    { ...reference, by },
  ];
}

function inParagraph(page: PageRef, block: TextBlock, { at, mark, by }: Numbered): PageRef {
  const edit = makeEdit(block, editOf(page, block), {});
  if (edit.text.slice(at, at + mark.length) !== mark) return page;
  const next = replaceLetters(edit, block, [at, at + mark.length], by);
  return setTextEdit([page], page.id, next)[0] ?? page;
}

/** Its lines may begin with spaces that its running text doesn't have. */
const inObject = (page: PageRef, { key, mark, by }: Numbered): PageRef => ({
  ...page,
  objects: page.objects.map(object => {
    if (object.id !== key || object.kind !== 'text') return object;
    const { text, spans = [] } = object;
    const at = marksIn({ text, spans }).find(other => other.mark === mark)?.at ?? text.indexOf(mark);
    return at < 0 ? object : replaceSpans(object, [[at, at + mark.length]], by);
  }),
});
