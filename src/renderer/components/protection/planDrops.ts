import type { AppWindow } from '../../window/appWindow';
import { isModal } from '../kit/keys/focus';

/** The type of what is dragged: the id of a plan. */
export const PLAN_DRAG = 'application/x-ostrel-protection-plan';

/** Loaded with the first plan that is used. */
export const planActions = () => import('./planActions');

/** A plan that is dropped anywhere on the window. A dialog may take it for itself. */
export function followDroppedPlans(app: AppWindow) {
  const listening = new AbortController();
  const { signal } = listening;
  function accept(drag: DragEvent) {
    const { dataTransfer } = drag;
    if (!dataTransfer?.types.includes(PLAN_DRAG) || drag.defaultPrevented || isModal()) return '';
    drag.preventDefault();
    dataTransfer.dropEffect = 'copy';
    return dataTransfer.getData(PLAN_DRAG);
  }
  addEventListener('dragover', accept, { signal });
  addEventListener(
    'drop',
    async drop => {
      const id = accept(drop);
      if (id) (await planActions()).applyProtectionPlan(app, id);
    },
    { signal },
  );
  return () => listening.abort();
}
