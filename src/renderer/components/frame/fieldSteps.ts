// What is typed into the field of a form can be taken back, and brought again. The browser's own undo would go on beyond
// what the document has of the field already, and then into the fields that were left before.
import { documentState } from '../../state/document/document';
import { formFilling } from '../../state/forms/formFilling';
import type { AppWindow } from '../../window/appWindow';
import { writtenAnswer } from '../kit/keys/focus';

type Field = NonNullable<ReturnType<typeof writtenAnswer>>;

interface Step {
  text: string;
  caret: number;
  /** The step goes on with the letters that follow. */
  isOpen: boolean;
}

/** In the field that was written into last. That may go with its document. */
let written = new WeakMap<Field, { steps: Step[]; at: number }>();

const stepOf = ({ value, selectionEnd }: Field, isOpen = false): Step => ({
  text: value,
  caret: selectionEnd ?? value.length,
  isOpen,
});

/** The text of a field may have been changed otherwise since. */
function stepsIn(field: Field) {
  const own = written.get(field);
  return own?.steps[own.at]?.text === field.value ? own : undefined;
}

export function followFieldSteps(signal: AbortSignal) {
  const begin = ({ target }: Event) => {
    const field = writtenAnswer(target);
    if (field && !stepsIn(field)) written = new WeakMap([[field, { steps: [stepOf(field)], at: 0 }]]);
  };
  const add = (event: Event) => {
    const { inputType, target } = event as InputEvent;
    const field = writtenAnswer(target);
    const own = field && written.get(field);
    if (!own || inputType.startsWith('history')) return;
    const { steps, at } = own;
    const last = steps[at];
    const step = stepOf(field, /^insert(Composition)?Text$/.test(inputType));
    const isMore = step.isOpen && last?.isOpen && step.caret - last.caret === step.text.length - last.text.length;
    own.at = isMore ? at : at + 1;
    steps.splice(own.at, steps.length, step);
  };
  // The document has it now.
  const end = ({ target }: Event) => {
    const field = writtenAnswer(target);
    const own = field && written.get(field);
    const last = own?.steps[own.at];
    if (last) last.isOpen = false;
  };
  addEventListener('beforeinput', begin, { capture: true, signal });
  addEventListener('input', add, { capture: true, signal });
  addEventListener('focusout', end, { capture: true, signal });
}

/** Whether it was in the field, and not in the document, that there was something to take back or to bring again. */
export function stepInField(app: AppWindow, target: HTMLElement, id: 'undo' | 'redo') {
  const field = writtenAnswer(target);
  const own = field && stepsIn(field);
  if (!own) return false;
  const isTyping = !!app.get(formFilling).typed;
  if (id === 'undo' ? !isTyping : !isTyping && app.get(documentState).canRedo) return false;
  const at = own.at + (id === 'undo' ? -1 : 1);
  const step = own.steps[at];
  if (!step) return isTyping && id === 'redo';
  own.at = at;
  field.value = step.text;
  field.setSelectionRange(step.caret, step.caret);
  field.dispatchEvent(
    new InputEvent('input', { bubbles: true, inputType: id === 'undo' ? 'historyUndo' : 'historyRedo' }),
  );
  return true;
}
