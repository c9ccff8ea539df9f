import type { KeyboardEvent } from 'react';
import type { FormWidget } from '../../../../core/forms/formWidget';
import { documentState, sourceLookup } from '../../../state/document';
import { type FieldPlace, formFilling, refusedAnswers, typeAnswer } from '../../../state/formFilling';
import { forms } from '../../../state/forms';
import { formUi } from '../../../state/formUi';
import { goTo, shownPages } from '../../../state/viewer';
import type { AppWindow } from '../../../window/appWindow';
import { consume, tabStops } from '../../kit/focus';

/** The keys of a field that are its own. The browser does the rest: it ticks, opens lists and moves in groups. */
export function takeFieldKey(app: AppWindow, pageId: string, press: KeyboardEvent<HTMLElement>) {
  const { key, shiftKey, ctrlKey, altKey, metaKey, target } = press;
  if (ctrlKey || altKey || metaKey || press.nativeEvent.isComposing || !(target instanceof HTMLElement)) return;
  const done = () => consume(press.nativeEvent);

  if (key === 'Tab') {
    const step = shiftKey ? -1 : 1;
    const stops = tabStops(press.currentTarget);
    if (stops[stops.indexOf(target) + step]) return;
    const next = fieldBeyond(app, pageId, step);
    if (!next) return;
    done();
    goToField(app, next);
  } else if (key === 'Enter' && target instanceof HTMLInputElement) {
    done();
    target.blur();
  } else if (key === 'Escape') {
    const at = Number(target.dataset.at);
    const { typed } = app.get(formFilling);
    const written = [typed, ...app.get(refusedAnswers)].find(answer => answer?.pageId === pageId && answer.at === at);
    if (!written) return;
    done();
    typeAnswer(app, written, null);
  }
}

/** It comes into view, and has the focus. */
export function goToField(app: AppWindow, { pageId, at }: FieldPlace) {
  const index = app.get(documentState).pages.findIndex(({ id }) => id === pageId);
  const shown = app.get(shownPages);
  if (shown && !shown.includes(index)) goTo(app, index);
  app.set(formFilling, { sought: { pageId, at } });
}

/** The first field of the next page that has one, or the last one before. */
function fieldBeyond(app: AppWindow, pageId: string, step: 1 | -1): FieldPlace | undefined {
  const { pages } = app.get(documentState);
  const { calculated, isHidden } = app.get(formUi);
  const canFill = (widget: FormWidget) =>
    !!widget.kind && !widget.readOnly && !calculated.has(widget.name) && !isHidden(widget);
  const sourceOf = app.get(sourceLookup);
  for (let index = pages.findIndex(({ id }) => id === pageId) + step; pages[index]; index += step) {
    const page = pages[index];
    const source = page && sourceOf(page.sourceId);
    const widgets = (source && app.get(forms).read.get(source)?.widgets.get(page.pageIndex)) ?? [];
    const at = step > 0 ? widgets.findIndex(canFill) : widgets.findLastIndex(canFill);
    if (page && at >= 0) return { pageId: page.id, at };
  }
  return undefined;
}
