import { isInRect, type Point } from '../../../../core/document/geometry';
import type { PageRef } from '../../../../core/document/pageRef';
import { formWidgets } from '../../../state/changedWidgets';
import { goToField } from '../../../state/formFilling';
import { deselectEverything } from '../../../state/selection';
import type { AppWindow } from '../../../window/appWindow';
import { focusedElement } from '../../kit/focus';
import { canFill } from './canFill';

/** The field at this point of its page gets the focus, if there is one. */
export function seekField(app: AppWindow, page: PageRef, point: Point) {
  const fills = canFill(app);
  const at =
    app
      .get(formWidgets)(page)
      ?.findLastIndex(widget => isInRect(point, widget.rect) && fills(widget)) ?? -1;
  if (at < 0) return false;
  // The click has selected the page.
  deselectEverything(app);
  goToField(app, { pageId: page.id, at });
  return true;
}

const focusedField = () => {
  const focused = focusedElement();
  return focused?.closest('.field-controls') ? focused : null;
};

/** As a click does on the field that has got the focus. */
export function clickAgain(isField: boolean) {
  const field = focusedField();
  if (!isField) field?.blur();
  else if (field instanceof HTMLSelectElement) field.dispatchEvent(new MouseEvent('mousedown', { bubbles: true }));
  else if (field instanceof HTMLInputElement && field.type !== 'text') field.click();
  // What stands there already stays.
  else if (field instanceof HTMLInputElement || field instanceof HTMLTextAreaElement)
    field.setSelectionRange(field.value.length, field.value.length);
}

/** The window's own keys act on a repeated event; what the browser does with others is done here. */
export function pressAgain(press: KeyboardEvent) {
  const { key, code, ctrlKey, shiftKey, altKey, metaKey } = press;
  const init = { key, code, ctrlKey, shiftKey, altKey, metaKey, bubbles: true, cancelable: true };
  const isFree = (focusedElement() ?? document.body).dispatchEvent(new KeyboardEvent('keydown', init));
  const field = focusedField();
  if (!isFree || !field || ctrlKey) return;
  if (field instanceof HTMLSelectElement) chooseByLetter(field, key);
  else if (field instanceof HTMLInputElement && ['checkbox', 'radio'].includes(field.type)) {
    if (key === ' ') field.click();
  } else if (key === 'Backspace' || key === 'Delete')
    document.execCommand(key === 'Delete' ? 'forwardDelete' : 'delete');
  else if (key.length === 1) document.execCommand('insertText', false, key);
  else if (key === 'Enter') document.execCommand('insertLineBreak');
}

const typed = { field: null as HTMLSelectElement | null, text: '' };

function chooseByLetter(field: HTMLSelectElement, key: string) {
  if (key.length !== 1) return;
  Object.assign(typed, { field, text: (typed.field === field ? typed.text : '') + key.toLowerCase() });
  const option = [...field.options].find(({ label }) => label.toLowerCase().startsWith(typed.text));
  if (!option) return;
  field.value = option.value;
  field.dispatchEvent(new Event('change', { bubbles: true }));
}
