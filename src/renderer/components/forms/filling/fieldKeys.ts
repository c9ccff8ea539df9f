import type { KeyboardEvent } from 'react';
import type { PageRef } from '../../../../core/document/pageRef';
import type { FormWidget } from '../../../../core/forms/formWidget';
import { documentState } from '../../../state/document/document';
import { type FieldPlace, goToField } from '../../../state/forms/formFilling';
import { formWidgets } from '../../../state/forms/formWidgets';
import { toolSettings } from '../../../state/tools';
import type { AppWindow } from '../../../window/appWindow';
import { consume, focusedElement, nextTabStop } from '../../kit/keys/focus';
import { currentPageElement, hasViewerKeys } from '../../kit/keys/viewerKeys';
import { isCrowded } from '../pictures/nearFields';
import { canFill } from './canFill';

/** The keys of a field that are its own. The browser does the rest: it ticks, opens lists and moves in groups. */
export function takeFieldKey(
  app: AppWindow,
  pageId: string,
  widgets: readonly FormWidget[],
  press: KeyboardEvent<HTMLElement>,
) {
  const { key, shiftKey, ctrlKey, altKey, metaKey, target } = press;
  if (ctrlKey || altKey || metaKey || press.nativeEvent.isComposing || !(target instanceof HTMLElement)) return;
  const done = () => consume(press.nativeEvent);

  if (key === 'Tab') {
    const step = shiftKey ? -1 : 1;
    const rankOf = (stop: HTMLElement) => Number(stop.getAttribute('data-at'));
    const drawn = nextTabStop(target, step, press.currentTarget, rankOf);
    const undrawn = isCrowded(widgets) ? nextUndrawn(app, press.currentTarget, widgets, rankOf(target), step) : -1;
    const isNearer = undrawn >= 0 && (!drawn || (rankOf(drawn) - undrawn) * step > 0);
    const stop = isNearer ? undefined : drawn;
    const beyond = isNearer ? { pageId, at: undrawn } : stop ? undefined : fieldBeyond(app, pageId, step);
    if (!stop && !beyond) return;
    done();
    if (beyond) goToField(app, beyond);
    stop?.focus();
  } else if (key === 'Enter' && target instanceof HTMLInputElement) {
    done();
    target.blur();
  }
}

/**
 * On its way to the first field of a page, Tab stops at the links above it alone: the browser would go through all links
 * first, wherever they stand.
 */
export function followFirstTab(app: AppWindow, signal: AbortSignal) {
  function takeKey(press: globalThis.KeyboardEvent) {
    const { key, shiftKey, ctrlKey, altKey } = press;
    const focused = focusedElement();
    if (key !== 'Tab' || shiftKey || ctrlKey || altKey || !focused || app.get(toolSettings).tool !== 'select') return;
    const isOnLink = focused.matches('.page-link');
    const element = isOnLink ? focused.closest('.viewer-page') : hasViewerKeys(app) && currentPageElement(app);
    const page = element && app.get(documentState).pages[Number(element.getAttribute('data-index'))];
    const first = page && fieldOn(app, page, 1);
    if (!first) return;
    consume(press);
    const links = [...element.querySelectorAll<HTMLElement>('.page-link')];
    const link = links[links.indexOf(focused) + 1];
    const top = (stop: Element) => stop.getBoundingClientRect().top;
    const field = element.querySelector(`[data-at="${first.at}"]`);
    if (link && field && top(link) < top(field)) link.focus();
    else goToField(app, first);
  }
  addEventListener('keydown', takeKey, { capture: true, signal });
}

/** Of a crowded page: the rank of the next field that has no control yet. */
function nextUndrawn(app: AppWindow, layer: Element, widgets: readonly FormWidget[], from: number, step: 1 | -1) {
  const fills = canFill(app);
  const drawn = new Set(
    Array.from(layer.querySelectorAll<HTMLElement>('[data-at]'), ({ dataset }) => Number(dataset.at)),
  );
  const isNext = (widget: FormWidget, at: number) => (at - from) * step > 0 && !drawn.has(at) && fills(widget);
  return step > 0 ? widgets.findIndex(isNext) : widgets.findLastIndex(isNext);
}

/** The first field of the next page that has one, or the last one before. */
function fieldBeyond(app: AppWindow, pageId: string, step: 1 | -1): FieldPlace | undefined {
  const { pages } = app.get(documentState);
  for (let index = pages.findIndex(({ id }) => id === pageId) + step; pages[index]; index += step) {
    const place = fieldOn(app, pages[index] as PageRef, step);
    if (place) return place;
  }
  return undefined;
}

/** The first field of a page that can be filled in, or the last one. */
function fieldOn(app: AppWindow, page: PageRef, step: 1 | -1): FieldPlace | undefined {
  const widgets = app.get(formWidgets)(page) ?? [];
  const fills = canFill(app);
  const at = step > 0 ? widgets.findIndex(fills) : widgets.findLastIndex(fills);
  return at < 0 ? undefined : { pageId: page.id, at };
}
