// Who opens a form begins at once, but its fields may take seconds to come, as may those of the next page. Until then
// this keeps clicks and keys, and gives them to the fields in their order.

import type { PageRef } from '../../../../core/document/pageRef';
import { applyMatrix, invertMatrix, isInRect } from '../../../../core/geometry/geometry';
import { displaySize, displayTransform } from '../../../../core/geometry/pageSize';
import { allOff } from '../../../../shared/signal';
import { type DocumentSource, sizeIn } from '../../../pdf/opening/source';
import { documentState, sourceLookup } from '../../../state/document/document';
import { type ClickedPlace, fieldsAnswer, formFilling, goToField } from '../../../state/forms/formFilling';
import { hasForm } from '../../../state/forms/forms';
import { formWidgets } from '../../../state/forms/formWidgets';
import { shownEditor } from '../../../state/frame/frame';
import { deselectEverything } from '../../../state/selection';
import { toolSettings } from '../../../state/tools';
import { displayPages } from '../../../state/viewer/viewer';
import type { AppWindow } from '../../../window/appWindow';
import { derive, during } from '../../../window/slices';
import { focusedElement } from '../../kit/keys/focus';
import { keepTyping } from '../../kit/keys/keepTyping';
import { focusViewer } from '../../kit/keys/viewerKeys';

/** A hand that clicks may move as far. */
const STILL_PX = 4;

const isAwaited = derive(
  ({ get }) => [get(formFilling)],
  ({ clicked, sought }) => !!(clicked ?? sought),
);
const clickToAnswer = derive(
  ({ get }) => [get(fieldsAnswer), get(formFilling).clicked],
  (answer, clicked) => (answer ? clicked : null),
);

export function keepEarlyInput(app: AppWindow) {
  const typing = keepTyping(app, isAwaited, () => app.set(formFilling, { clicked: null, sought: null }));

  function press(event: PointerEvent) {
    // In the advanced editor, a press goes to the text of the page.
    if (app.get(shownEditor)) return;
    const page = event.target instanceof Element && event.target.closest<HTMLElement>('.viewer-page');
    if (!page || event.button !== 0 || !['select', 'hand'].includes(app.get(toolSettings).tool)) return;
    const clicked = placeOn(app, page, event);
    if (!clicked || !(app.get(isAwaited) || isLate(app, clicked.page, event.target as Element))) return;
    // The press itself takes the focus, and may begin to select text.
    const click = ({ clientX, clientY }: MouseEvent) => {
      if (Math.hypot(clientX - event.clientX, clientY - event.clientY) > STILL_PX) return;
      typing.add(() => app.set(formFilling, { clicked }));
      typing.add(clickFocused);
    };
    addEventListener('click', click, { capture: true, once: true });
  }
  addEventListener('pointerdown', press, true);

  return allOff(
    typing.stop,
    () => removeEventListener('pointerdown', press, true),
    during(
      app,
      documentState,
      ({ arriving, sources }) => (arriving && sources[0]) || null,
      source => void noteFormless(app, source).catch(() => {}),
    ),
    during(
      app,
      clickToAnswer,
      clicked => clicked,
      async ({ page, point }, signal) => {
        const { canFill } = await import('./canFill');
        if (signal.aborted) return;
        const fills = canFill(app);
        const widgets = app.get(formWidgets)(page) ?? [];
        const at = widgets.findLastIndex(widget => isInRect(point, widget.rect) && fills(widget));
        // The click has selected the page.
        if (at >= 0) deselectEverything(app);
        if (at >= 0) goToField(app, { pageId: page.id, at });
        app.set(formFilling, { clicked: null });
      },
    ),
  );
}

/** There is a field, or may be one, and it does not answer yet. */
function isLate(app: AppWindow, page: PageRef, pressed: Element) {
  const source = app.get(sourceLookup)(page.sourceId);
  // Until a long file has been read, its fields aren't counted.
  if (source && app.get(documentState).arriving) return !WITHOUT_FORM.has(source);
  if (!source || !hasForm(source)) return false;
  if (!app.get(fieldsAnswer)) return true;
  const controls = pressed.closest('.viewer-page')?.querySelector('.field-controls');
  // Of a crowded page, only the fields around the middle of the view have a control.
  return (
    !!app.get(formWidgets)(page) &&
    (!controls || (!controls.contains(pressed) && !!controls.querySelector('.field-marks')))
  );
}

/** Long files that are still being read, and have no fields: whoever clicks in them goes on reading with the keys. */
const WITHOUT_FORM = new WeakSet<DocumentSource>();

/** The engine knows early whether there are any. */
async function noteFormless(app: AppWindow, source: DocumentSource) {
  const { info } = await source.pdf.getMetadata();
  if (!('IsAcroFormPresent' in info) || info.IsAcroFormPresent) return;
  WITHOUT_FORM.add(source);
  if (!app.get(formFilling).clicked) return;
  app.set(formFilling, { clicked: null });
  if (!focusedElement()) focusViewer();
}

function placeOn(app: AppWindow, element: HTMLElement, { clientX, clientY }: PointerEvent): ClickedPlace | undefined {
  const page = app.get(displayPages).find(({ id }) => id === element.dataset.pageId);
  const size = page && sizeIn(app.get(sourceLookup)(page.sourceId), page);
  if (!size) return undefined;
  const { left, top, width } = element.getBoundingClientRect();
  const scale = width / displaySize(size, page.rotation).width;
  const toPage = invertMatrix(displayTransform(size, page.rotation, scale));
  return { page, point: applyMatrix(toPage, [clientX - left, clientY - top]) };
}

/** The field that a click has led to does what it does when it is clicked. */
function clickFocused() {
  const field = focusedElement();
  if (!field?.closest('.field-controls')) return;
  if (field instanceof HTMLSelectElement) field.dispatchEvent(new MouseEvent('mousedown', { bubbles: true }));
  else if (field.matches('[type=checkbox], [type=radio]')) field.click();
  // What stands there already stays.
  else getSelection()?.modify('move', 'forward', 'documentboundary');
}
