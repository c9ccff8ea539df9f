// What can be done with the paragraph that is being typed. The document knows nothing of it yet.

import type { ParagraphMark } from '../../../core/advancedEditor/additions/advancedExtras';
import { push, type redo, type undo } from '../../../core/document/history';
import type { EditStyle, TextEdit } from '../../../core/text/edits/textEdit';
import type { TextBlock } from '../../../core/text/lines/textBlocks';
import { applyRangeStyle, type StylePatch } from '../../../core/textStyle/textSpans';
import { compact, unlessEmpty } from '../../../shared/compact';
import { makeEdit } from '../../pdf/editing/pageEditing';
import {
  formatLetters,
  haveFormat,
  type LetterFormat,
  type LetterLook,
  lookBefore,
  looksOf,
  type PastedLooks,
  pasteLetters,
  printedLook,
  replaceLetters,
} from '../../state/typing/letterLooks';
import { type TypedParagraph, textEditing } from '../../state/typing/textEditing';
import type { Span } from '../../state/typing/typedHistory';
import type { AppWindow } from '../../window/appWindow';
import { typingStep } from '../kit/typedBox/typingStep';
import { inScanLines } from './scans/inScanLines';

interface Step extends Pick<TypedParagraph, 'made' | 'style'> {
  edit: TextEdit;
  selected?: Span | undefined;
  given?: Span | undefined;
  mark?: ParagraphMark | undefined;
  goesOn?: boolean;
}

function change(app: AppWindow, step: (typed: TypedParagraph, text: string) => Step) {
  const { typed } = app.get(textEditing);
  if (!typed) return;
  const { history } = typed;
  const { goesOn, made, style, ...changed } = step(typed, history.present.edit.text);
  const present = { ...history.present, ...compact(changed) };
  const next = goesOn ? { ...history, present, future: [] } : push(history, present);
  app.set(textEditing, { typed: { ...typed, made, style, history: next } });
}

const withoutBreaks = (text: string) => text.replaceAll('\n', ' ');

/**
 * Puts a text in the place of another, and the caret after it, unless what is put there is to be `selected`. Without `looks`
 * of its own, it takes those of its place.
 */
export const typeLetters = (app: AppWindow, span: Span, added: string, selects = false, looks?: PastedLooks) =>
  change(app, ({ pageId, block, history, style, made }, text) => {
    const { edit } = history.present;
    const replaced =
      looks && !edit.scan
        ? pasteLetters(edit, block, span, added, looks)
        : replaceLetters(edit, block, span, added, style);
    const { edit: next, caret } = inScanLines(app, pageId, replaced, span[0] + added.length);
    // What moved to the next line for letters that are gone again comes back.
    const isAsBefore = next.scan && !added && withoutBreaks(next.text) === withoutBreaks(next.original);
    return {
      edit: isAsBefore ? { ...next, text: next.original } : next,
      selected: [selects ? caret - added.length : caret, caret],
      ...typingStep(made, text, span, added),
    };
  });

const isCaret = ([start, end]: Span) => start === end;

/** How the selected letters look, or those that are typed next. */
export function typedLook({ block, history, style }: TypedParagraph): LetterLook {
  const { edit, selected } = history.present;
  const looks = looksOf(edit, block);
  const [start] = selected;
  const look = lookBefore(looks, isCaret(selected) ? start : start + 1) ?? printedLook(block);
  return { ...look, ...style };
}

/** All selected letters have it, or those that are typed next. */
export function hasFormat(typed: TypedParagraph, format: LetterFormat) {
  const { edit, selected } = typed.history.present;
  return isCaret(selected) ? !!typedLook(typed)[format] : haveFormat(looksOf(edit, typed.block), selected, format);
}

/** The selected letters alone; at the caret, those that are typed next. On a scan, they look like what was printed. */
export const formatTyped = (app: AppWindow, patch: StylePatch<EditStyle>) =>
  change(app, ({ block, history, style }) => {
    const { edit, selected } = history.present;
    if (edit.scan) return { edit };
    return isCaret(selected)
      ? { edit, style: { ...style, ...patch } as EditStyle }
      : { edit: formatLetters(edit, block, selected, patch) };
  });

/** A key without a value gives back what the page has. No letter keeps what it had of its own. */
export function restyled(block: TextBlock, edit: TextEdit | undefined, patch: StylePatch<EditStyle>) {
  const style = compact({ ...edit?.style, ...patch }) as EditStyle;
  const ofLetters = Object.fromEntries(Object.keys(patch).map(key => [key, undefined]));
  const charStyles = applyRangeStyle(inOrder(edit?.charStyles), 0, edit?.text.length ?? 0, ofLetters);
  return makeEdit(block, edit, {
    style: Object.keys(style).length ? style : undefined,
    charStyles: unlessEmpty(charStyles),
  });
}

/** Of an edit's ranges the first one counts, elsewhere the last one. */
const inOrder = (charStyles: TextEdit['charStyles'] = []) => charStyles.toReversed();

/** Styles that can only hold for the whole paragraph. */
const OF_THE_PARAGRAPH: readonly (keyof EditStyle)[] = ['align', 'lineHeight', 'hScale'];

/** The selected letters, or all of them at a caret, and the paragraph take what each can have, as one step. */
export function restyleSelected(app: AppWindow, patch: StylePatch<EditStyle>) {
  const { selected } = app.get(textEditing).typed?.history.present ?? {};
  if (!selected) return;
  const keys = Object.keys(patch) as (keyof EditStyle)[];
  const only = (isWanted: (key: keyof EditStyle) => boolean) =>
    Object.fromEntries(keys.filter(isWanted).map(key => [key, patch[key]])) as StylePatch<EditStyle>;
  const whole = only(key => isCaret(selected) || OF_THE_PARAGRAPH.includes(key));
  const letters = only(key => !(key in whole));
  rewriteTyped(app, (edit, block) => {
    const formatted = edit.scan || isCaret(selected) ? edit : formatLetters(edit, block, selected, letters);
    return Object.keys(whole).length ? restyled(block, formatted, whole) : formatted;
  });
}

export interface Rewritten {
  given?: Span | undefined;
  mark?: ParagraphMark | undefined;
  /** Where a place of the old text is now. */
  placeOf?: ((at: number) => number) | undefined;
}

/** As one step of its typing. */
export const rewriteTyped = (
  app: AppWindow,
  rewrite: (edit: TextEdit, block: TextBlock) => TextEdit,
  { given, mark, placeOf = at => at }: Rewritten = {},
) =>
  change(app, ({ block, history }) => {
    const { edit, selected } = history.present;
    return { edit: rewrite(edit, block), selected: [placeOf(selected[0]), placeOf(selected[1])], given, mark };
  });

export function selectTyped(app: AppWindow, selected: Span) {
  const { typed } = app.get(textEditing);
  if (!typed || (!typed.pressed && String(typed.history.present.selected) === String(selected))) return;
  const history = { ...typed.history, present: { ...typed.history.present, selected } };
  app.set(textEditing, { typed: { ...typed, history, style: undefined, made: undefined, pressed: undefined } });
}

export function stepBack(app: AppWindow, step: typeof undo | typeof redo) {
  const { typed } = app.get(textEditing);
  if (!typed) return;
  const history = step(typed.history);
  app.set(textEditing, { typed: { ...typed, history, style: undefined, made: undefined } });
}
