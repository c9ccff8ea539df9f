// Who opens a form begins at once, but its fields may take seconds to come, as may those of the next page. Until then
// this keeps clicks and keys, and gives them to the fields in their order.
import { applyMatrix, invertMatrix, type Point } from '../../../../core/document/geometry';
import type { PageRef } from '../../../../core/document/pageRef';
import { displaySize, displayTransform } from '../../../../core/document/pageSize';
import { allOff } from '../../../../shared/signal';
import { nextTask } from '../../../pdf/nextTask';
import { sizeIn } from '../../../pdf/source';
import { formWidgets } from '../../../state/changedWidgets';
import { documentState, sourceLookup } from '../../../state/document';
import { fieldsAnswer, formFilling } from '../../../state/formFilling';
import { hasForm } from '../../../state/forms';
import { toolSettings } from '../../../state/tools';
import { displayPages } from '../../../state/viewer';
import type { AppWindow } from '../../../window/appWindow';
import { until, watch } from '../../../window/slices';
import { consume, isModal, takesKeys } from '../../kit/focus';

type Early = { page: PageRef; point: Point } | { press: KeyboardEvent };

const OF_FIELDS = ['Tab', 'Enter', 'Backspace', 'Delete'];

const isLetter = (press: KeyboardEvent) =>
  press.key.length === 1 && (press.getModifierState('AltGraph') || !(press.ctrlKey || press.altKey || press.metaKey));

export function keepEarlyInput(app: AppWindow) {
  let kept: Early[] = [];
  let isGiving = false;
  const listening = new AbortController();
  const options = { capture: true, signal: listening.signal };

  function keep(early: Early) {
    kept.push(early);
    void give().catch(console.error);
  }

  addEventListener(
    'pointerdown',
    press => {
      const page = press.target instanceof Element && press.target.closest<HTMLElement>('.viewer-page');
      if (!page || press.button !== 0 || !['select', 'hand'].includes(app.get(toolSettings).tool)) return;
      const clicked = placeOn(app, page, press);
      if (clicked && (kept.length || isLate(app, clicked.page, page))) keep(clicked);
    },
    options,
  );

  addEventListener(
    'keydown',
    press => {
      const { target, key, ctrlKey, isTrusted } = press;
      if (!isTrusted || (!kept.length && !app.get(formFilling).sought) || isModal()) return;
      // One writes somewhere else meanwhile.
      if (takesKeys(target) && !(target as Element).closest('.field-controls')) return;
      if (key === 'Escape') {
        kept = [];
        app.set(formFilling, { sought: null });
      }
      // A save takes what was typed before.
      const follows = ctrlKey && key.length === 1 && kept.some(early => 'press' in early);
      if (!isLetter(press) && !OF_FIELDS.includes(key) && !follows) return;
      consume(press);
      keep({ press });
    },
    options,
  );

  async function give() {
    if (isGiving) return;
    isGiving = true;
    try {
      for (let next = kept[0]; next; next = kept[0]) {
        await until(app, fieldsAnswer, Boolean);
        const { seekField, clickAgain, pressAgain } = await import('./enterAgain');
        const isField = 'point' in next && seekField(app, next.page, next.point);
        await until(app, formFilling, ({ sought }) => !sought);
        // A field that has just got the focus shows its text anew.
        await nextTask();
        if (kept[0] !== next) continue;
        if ('press' in next) pressAgain(next.press);
        else clickAgain(isField);
        // Only now: what is typed in between comes after it.
        kept.shift();
      }
    } finally {
      isGiving = false;
    }
  }

  return allOff(
    () => listening.abort(),
    watch(
      app,
      documentState,
      ({ edition }) => edition,
      () => {
        kept = [];
      },
    ),
  );
}

/** It has fields, or may have some, and none of them answers yet. */
function isLate(app: AppWindow, page: PageRef, element: HTMLElement) {
  const source = app.get(sourceLookup)(page.sourceId);
  if (!source || !hasForm(source)) return false;
  return !app.get(fieldsAnswer) || (!!app.get(formWidgets)(page) && !element.querySelector('.field-controls'));
}

function placeOn(app: AppWindow, element: HTMLElement, { clientX, clientY }: PointerEvent) {
  const page = app.get(displayPages).find(({ id }) => id === element.dataset.pageId);
  const size = page && sizeIn(app.get(sourceLookup)(page.sourceId), page);
  if (!size) return undefined;
  const { left, top, width } = element.getBoundingClientRect();
  const scale = width / displaySize(size, page.rotation).width;
  const toPage = invertMatrix(displayTransform(size, page.rotation, scale));
  return { page, point: applyMatrix(toPage, [clientX - left, clientY - top]) };
}
