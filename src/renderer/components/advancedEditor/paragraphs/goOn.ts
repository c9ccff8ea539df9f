import { flushSync } from 'react-dom';
import type { PageRef } from '../../../../core/document/pageRef';
import { applyLinear, moveAlong } from '../../../../core/geometry/geometry';
import { displayTransform } from '../../../../core/geometry/pageSize';
import type { TextBlock } from '../../../../core/text/lines/textBlocks';
import { editOf, pageTextBlocks } from '../../../pdf/editing/pageEditing';
import { sizeIn } from '../../../pdf/opening/source';
import { editorUi } from '../../../state/advancedEditor/editorUi';
import { documentState, sourceLookup } from '../../../state/document/document';
import { textEditing } from '../../../state/typing/textEditing';
import type { AppWindow } from '../../../window/appWindow';
import { caretBox, revealCaret } from '../../kit/typedBox/boxPlaces';
import { openParagraph } from '../../textEditing/openParagraph';
import { directionsOf } from '../../textEditing/textPlace';
import { typedField } from '../../textEditing/typedField';
import { selectTyped } from '../../textEditing/typeParagraph';

const BACK = new Set(['ArrowUp', 'ArrowLeft', 'Home']);

/** Farther than any page, in pixels. */
const FAR = 100_000;

/** The paragraphs of a page that have a text now. */
export async function textsOf(app: AppWindow, page: PageRef) {
  const source = app.get(sourceLookup)(page.sourceId);
  const blocks = source ? await pageTextBlocks(source, page.pageIndex) : [];
  return blocks.filter(block => (editOf(page, block)?.text ?? block.flowText).trim());
}

/** The caret leaves its paragraph by a key: it goes to the text before or after it, also on another page. */
export async function goOn(app: AppWindow, key: string) {
  const { typed } = app.get(textEditing);
  if (!typed) return;
  const step = BACK.has(key) ? -1 : 1;
  const caret = caretOnPage();
  const { pages } = app.get(documentState);
  for (let at = pages.findIndex(({ id }) => id === typed.pageId); pages[at]; at += step) {
    const page = pages[at] as PageRef;
    const texts = await textsOf(app, page);
    // The user has gone on typing, or opened another text.
    if (app.get(textEditing).typed !== typed) return;
    const isOwn = page.id === typed.pageId;
    const own = texts.findIndex(block => block.key === typed.block.key);
    const next = isOwn ? texts[own + step] : texts.at(step > 0 ? 0 : -1);
    if (isOwn && own < 0) return;
    if (!next || (isOwn && own + step < 0)) continue;
    app.set(editorUi, { pageId: page.id, box: null });
    const pressed = caret && /Up|Down/.test(key) ? lineAt(app, page, next, caret, step) : undefined;
    flushSync(() => openParagraph(app, page.id, next, pressed));
    // Without these keys the caret is at the end.
    if (key === 'ArrowRight' || key === 'Home') flushSync(() => selectTyped(app, [0, 0]));
    const field = typedField();
    if (field) revealCaret(field);
    return;
  }
}

/** In pixels, from the corner of its page. */
function caretOnPage() {
  const { focusNode, focusOffset = 0 } = getSelection() ?? {};
  const sheet = focusNode?.parentElement?.closest('.viewer-page')?.getBoundingClientRect();
  if (!focusNode || !sheet) return undefined;
  const { x, y } = caretBox(focusNode, focusOffset);
  return [x - sheet.left, y - sheet.top] as const;
}

/** The caret keeps its place along the lines, and comes into the first one, or into the last. */
function lineAt(app: AppWindow, page: PageRef, block: TextBlock, caret: readonly [number, number], step: number) {
  const size = sizeIn(app.get(sourceLookup)(page.sourceId), page);
  const down = size && applyLinear(displayTransform(size, page.rotation, 1), directionsOf(block).down);
  return down && moveAlong(caret, down, -step * FAR);
}
