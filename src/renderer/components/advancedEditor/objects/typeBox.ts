// What can be done with the text box or the cell that is being typed. The document gets it at the end, as one step.
import type { AddedText } from '../../../../core/addedObjects/addedObject';
import {
  formatLetters,
  pasteLetters,
  replaceLetters,
  type SpanStyle,
  styleOfPart,
} from '../../../../core/addedObjects/typeLetters';
import type { Cell } from '../../../../core/advancedEditor/additions/advancedExtras';
import { cellStyle, textStyle } from '../../../../core/advancedEditor/layout/boxObjects';
import { partText, type TypedBoxKind, withPart } from '../../../../core/advancedEditor/layout/typedPart';
import { createHistory, type History, push } from '../../../../core/document/history';
import { SPAN_KEYS, type TextSpan } from '../../../../core/textStyle/textStyle';
import { boxInHand, type TypedBox } from '../../../state/advancedEditor/boxInHand';
import { additions, changeExtras, editorUi } from '../../../state/advancedEditor/editorUi';
import type { LetterLook } from '../../../state/typing/letterLooks';
import type { Span } from '../../../state/typing/typedHistory';
import { finishTyping } from '../../../state/typing/typing';
import type { AppWindow } from '../../../window/appWindow';
import type { BoxFormat } from '../../kit/typedBox/followBox';
import { typingStep } from '../../kit/typedBox/typingStep';
import { typedOnItsPage } from './onItsPage';
import { selectBox } from './selectBox';

/** With the caret where the pointer has pressed it, else at its end. Of a table, one cell is opened. */
export function openBox(app: AppWindow, id: string, { cell, pressed }: Pick<TypedBox, 'cell' | 'pressed'> = {}) {
  finishTyping(app);
  const box = app.get(additions).boxes.find(box => box.id === id);
  if (box?.kind !== 'text' && box?.kind !== 'table') return;
  selectBox(app, box);
  app.set(editorUi, { cell: cell ?? null });
  const { length } = partText(box, cell).text;
  const history = createHistory({ box, selected: [length, length] as const });
  app.set(boxInHand, { typed: { before: box, cell, pressed, history } });
}

export const asObject = (box: TypedBoxKind, cell: Cell | undefined): AddedText => ({
  kind: 'text',
  id: box.id,
  rect: [0, 0, 0, 0],
  rotation: 0,
  style: box.kind === 'text' ? textStyle(box) : cellStyle(box, cell ?? [0, 0]),
  ...partText(box, cell),
});

/** What is pasted in a text box may have looks of its own. */
export function typeInBox(app: AppWindow, span: Span, added: string, looks?: readonly TextSpan[]) {
  const { typed } = app.get(boxInHand);
  if (!typed) return;
  const { history, made, cell } = typed;
  const before = asObject(history.present.box, cell);
  const caret = span[0] + added.length;
  // The letters of a cell all look the same.
  const pasted = looks && history.present.box.kind === 'text' && pasteLetters(before, span, added, looks);
  const typedIn = withPart(history.present.box, cell, pasted || replaceLetters(before, span, added));
  const box = typedOnItsPage(app, history.present.box, typedIn);
  const next = { box, selected: [caret, caret] as const };
  const { goesOn, ...step } = typingStep(made, before.text, span, added);
  const changed = goesOn ? { ...history, present: next, future: [] } : push(history, next);
  app.set(boxInHand, { typed: { ...typed, ...step, pressed: undefined, history: changed } });
}

/** As one step of its typing. */
export function changeTypedBox(app: AppWindow, change: (box: TypedBoxKind) => TypedBoxKind) {
  const { typed } = app.get(boxInHand);
  if (!typed) return;
  const { box, selected } = typed.history.present;
  const changed = change(box);
  const next = typedOnItsPage(app, box, withPart(changed, typed.cell, partText(changed, typed.cell)));
  const history = push(typed.history, { box: next, selected });
  app.set(boxInHand, { typed: { ...typed, made: undefined, history } });
}

/** What whole text boxes have; all else belongs to parts of their text. */
const OF_BOXES: ReadonlySet<string> = new Set(['bold', 'italic', 'size', 'family', 'color']);

/** The selected letters of a text box, or else all of them. What no added text can have is left out. */
export function formatInBox(app: AppWindow, wanted: object) {
  const patch: SpanStyle = Object.fromEntries(
    Object.entries(wanted).filter(([key]) => SPAN_KEYS.some(other => other === key)),
  );
  changeTypedBox(app, box => {
    // The letters of a table all look the same.
    if (box.kind === 'table' || !Object.keys(patch).length) return box;
    const [start, end] = app.get(boxInHand).typed?.history.present.selected ?? [0, 0];
    const all: Span = [0, box.text.length];
    const formatted = (part: Span, patch: SpanStyle) => {
      const { spans: _, ...rest } = box;
      const { spans } = formatLetters(asObject(box, undefined), part, patch);
      return { ...rest, ...(spans && { spans }) };
    };
    if (start < end) return formatted([start, end], patch);
    if (!Object.keys(patch).every(key => OF_BOXES.has(key))) return formatted(all, patch);
    const ofParts = Object.fromEntries(Object.keys(patch).map(key => [key, undefined]));
    return { ...formatted(all, ofParts), ...patch } as typeof box;
  });
}

/** How the selected letters look, or those that are typed next. Nothing for a table, whose letters all look the same. */
export function looksInBox({ history, cell }: TypedBox): LetterLook[] {
  const { box, selected } = history.present;
  if (box.kind === 'table') return [];
  const text = asObject(box, cell);
  const [start, end] = selected;
  const edges = [start, ...(text.spans ?? []).flatMap(span => [span.start, span.end])];
  const parts = [...new Set(edges)].filter(edge => start <= edge && (edge < end || edge === start));
  return parts.map(from => {
    const style = styleOfPart(text, [from, Math.max(from, end)]);
    return { ...style, baseFont: style.family, fontKey: '', like: 'helvetica' };
  });
}

export function toggleInBox(app: AppWindow, format: BoxFormat) {
  const { typed } = app.get(boxInHand);
  if (!typed) return;
  const { box, selected } = typed.history.present;
  const look = styleOfPart(asObject(box, typed.cell), selected);
  if (format !== 'sup' && format !== 'sub') return formatInBox(app, { [format]: !look[format] });
  const script = format === 'sup' ? 'super' : 'sub';
  formatInBox(app, { script: look.script === script ? undefined : script });
}

export function selectInBox(app: AppWindow, selected: Span) {
  const { typed } = app.get(boxInHand);
  if (!typed || (!typed.pressed && String(typed.history.present.selected) === String(selected))) return;
  const history = { ...typed.history, present: { ...typed.history.present, selected } };
  app.set(boxInHand, { typed: { ...typed, made: undefined, pressed: undefined, history } });
}

/** Answers whether there was a step to take. */
export function stepBackInBox(app: AppWindow, step: <State>(history: History<State>) => History<State>) {
  const { typed } = app.get(boxInHand);
  const history = typed && step(typed.history);
  if (!history || history === typed.history) return false;
  app.set(boxInHand, { typed: { ...typed, made: undefined, history } });
  return true;
}

export function endBoxTyping(app: AppWindow, keeps: boolean) {
  const { typed } = app.get(boxInHand);
  if (!typed) return;
  app.set(boxInHand, { typed: null });
  const { box } = typed.history.present;
  if (!keeps || JSON.stringify(box) === JSON.stringify(typed.before)) return;
  changeExtras(app, extras => ({ ...extras, boxes: extras.boxes.map(other => (other.id === box.id ? box : other)) }));
}
