/*
 * Finds pages where a footnote and its reference end up on different pages, from two sources.
 * Flowed pages are checked for references that leave while no note does, and pasted notes for
 * bodies that aren't written on their page. Both lists end in one set, so a page found twice
 * counts once.
 */
import { PAGE_NUMBER } from '../../../../core/advancedEditor/layout/feet';
import { referenceTo } from '../../../../core/advancedEditor/layout/footnotes';
import type { PageRef } from '../../../../core/document/pageRef';
import type { TextBlock } from '../../../../core/text/lines/textBlocks';
import { additions } from '../../../state/advancedEditor/editorUi';
import { type FlowedPage, textFlow } from '../../../state/advancedEditor/textFlow';
import { documentState } from '../../../state/document/document';
import type { AppWindow } from '../../../window/appWindow';
import { referencesIn } from './pageNotes';

/** The ids of pages whose footnotes stay while the text that refers to them goes to the next one, or where it came without. */
export function partedNotes(app: AppWindow): ReadonlySet<string> {
  const { pages: changed, arrivals } = app.get(textFlow);
  const byId = new Map(app.get(documentState).pages.map(page => [page.id, page]));
  const parted = [...new Map([...changed, ...arrivals])].flatMap(([id, flowed]) => {
    const page = byId.get(id);
    // One leaving note is enough to pass over the whole page.
    const haveGone = flowed.flow.leaving.some(({ notes }) => notes);
    return page && !haveGone && marksLeaving(page, flowed).some(mark => hasNote(flowed, mark)) ? id : [];
  });
  const pasted = app.get(textFlow).pastedNotes.flatMap(({ pageId, key, text, bodies }) => {
    const page = byId.get(pageId);
    const texts = [...(page?.textEdits ?? []), ...app.get(additions).boxes.filter(box => box.kind === 'text')];
    const isThere = texts.find(({ id }) => id === key)?.text.includes(text);
    // Without bodies the page is reported as long as the pasted text is still there; an empty list
    // of bodies reports nothing.
    return isThere && !bodies?.every(body => isWritten(page as PageRef, body)) ? pageId : [];
  });
  return new Set([...parted, ...pasted]);
}

function isWritten({ textEdits, objects }: PageRef, body: string) {
  const texts = [...textEdits, ...objects.filter(object => object.kind === 'text')].map(({ text }) => text);
  const withoutBreaks = (text: string) => text.replace(/\s+/g, ' ');
  return texts.some(text => withoutBreaks(text).includes(withoutBreaks(body)));
}

function marksLeaving(page: PageRef, { flow: { leaving, blocks, heads, feet }, lines }: FlowedPage) {
  if (!leaving.length) return [];
  // Maps each leaving paragraph to where its first leaving line starts. With staying 2 and a third
  // line starting at 140, a reference at 150 has left and one at 120 hasn't. Paragraphs without
  // such a line fall back to Infinity below and count as staying.
  const begins = new Map(leaving.map(({ block: { key }, staying }) => [key, lines.get(key)?.[staying]?.start]));
  const texts = new Set([...leaving.map(({ block }) => block), ...blocks]);
  const references = referencesIn(
    page,
    [...texts].filter(({ key }) => !heads.has(key) && !feet.has(key)),
  );
  // The comparison is by identity, so referenceTo has to search this same array.
  return references.flatMap(reference => {
    const hasLeft = reference.at >= (begins.get(reference.key) ?? Infinity);
    return hasLeft && referenceTo(reference.mark, references) === reference ? reference.mark : [];
  });
}

/** « 3 / 4 » at the foot of a page is no note. */
const hasNote = ({ flow: { blocks, feet } }: FlowedPage, mark: string) =>
  blocks.some(
    ({ key, text, flowText }: TextBlock) =>
      feet.has(key) &&
      !PAGE_NUMBER.test(flowText) &&
      text.split('\n').some(line => {
        // For mark 1, « (1) See » matches, but « 12 See » doesn't, as a digit follows the mark.
        const note = line.replace(/^\(/, '');
        return note.startsWith(mark) && !/^\d/.test(note.slice(mark.length));
      }),
  );
