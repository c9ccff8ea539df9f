// What is typed into the field of a form can be taken back, and brought again. The browser's own undo would go on beyond
// what the document has of the field already, and then into the fields that were left before.
import { documentState } from '../../state/document/document';
import { formFilling } from '../../state/forms/formFilling';
import type { AppWindow } from '../../window/appWindow';

type Field = HTMLInputElement | HTMLTextAreaElement;

interface Step {
  text: string;
  caret: number;
  /** It goes on with the letters that follow. */
  isOpen: boolean;
}

/** In the field that was written into last. */
let written: { field: Field; steps: Step[]; at: number } | null = null;

const ofForm = (target: EventTarget | null) =>
  target instanceof HTMLElement &&
  target.matches('.field-control:is(input:not([type=checkbox], [type=radio]), textarea)')
    ? (target as Field)
    : undefined;

const stepOf = ({ value, selectionEnd }: Field, isOpen = false): Step => ({
  text: value,
  caret: selectionEnd ?? value.length,
  isOpen,
});

/** Its text may have been changed otherwise since. */
const stepsIn = (field: Field) =>
  written?.field === field && written.steps[written.at]?.text === field.value ? written : null;

export function followFieldSteps(signal: AbortSignal) {
  const begin = ({ target }: Event) => {
    const field = ofForm(target);
    if (field && !stepsIn(field)) written = { field, steps: [stepOf(field)], at: 0 };
  };
  const add = (event: Event) => {
    const { inputType, target } = event as InputEvent;
    const field = ofForm(target);
    if (!field || written?.field !== field || inputType.startsWith('history')) return;
    const { steps, at } = written;
    const last = steps[at];
    const step = stepOf(field, /^insert(Composition)?Text$/.test(inputType));
    const isMore = step.isOpen && last?.isOpen && step.caret - last.caret === step.text.length - last.text.length;
    written.at = isMore ? at : at + 1;
    steps.splice(written.at, steps.length, step);
  };
  // The document has it now.
  const end = () => {
    const last = written?.steps[written.at];
    if (last) last.isOpen = false;
  };
  addEventListener('beforeinput', begin, { capture: true, signal });
  addEventListener('input', add, { capture: true, signal });
  addEventListener('focusout', end, { capture: true, signal });
}

/** Whether it was in the field, and not in the document, that there was something to take back or to bring again. */
export function stepInField(app: AppWindow, target: HTMLElement, id: 'undo' | 'redo') {
  const field = ofForm(target);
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
