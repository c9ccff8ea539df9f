import type { KeyboardEvent } from 'react';
import { stepFor, takesKeys, usableControls } from '../kit/keys/focus';

const STEPS: Readonly<Record<string, number>> = { ArrowRight: 1, ArrowDown: 1, ArrowLeft: -1, ArrowUp: -1 };

const panelControls = (ribbon: Element) => usableControls(ribbon.querySelector('.ribbon-panel'));

/** The arrows lead along the tabs, down into the panel and through its controls. Fields and menus keep their keys. */
export function takeRibbonKey(press: KeyboardEvent, activate: (tab: string) => void, showPanel: () => void) {
  const { key, altKey, ctrlKey, currentTarget: ribbon } = press;
  const target = press.target as HTMLElement;
  if (altKey || ctrlKey || takesKeys(target) || target.closest('.ribbon-menu')) return;
  const shownTab = ribbon.querySelector<HTMLElement>('.ribbon-tab.active');
  let next: HTMLElement | null | undefined;

  if (target.matches('.ribbon-tab') && key === 'ArrowDown') {
    showPanel();
    next = panelControls(ribbon)[0] ?? target;
  } else if (target.matches('.ribbon-tab, .ribbon-file')) {
    next = stepFor(key, 'horizontal', [...ribbon.querySelectorAll<HTMLElement>('.ribbon-file, .ribbon-tab')]);
    if (next?.dataset.tab) activate(next.dataset.tab);
  } else if (target.closest('.ribbon-panel')) {
    const step = STEPS[key];
    if (step) next = neighbour(panelControls(ribbon), target, step) ?? (step > 0 ? target : shownTab);
    if (key === 'Escape') next = shownTab;
  }
  if (!next) return;
  press.preventDefault();
  next.focus();
  next.scrollIntoView({ block: 'nearest', inline: 'nearest' });
}

/** By their places in the page: the control that has the focus may have turned grey. */
function neighbour(controls: readonly HTMLElement[], from: Element, step: number) {
  const lies = (side: number) => (control: Element) => from.compareDocumentPosition(control) & side;
  return step > 0
    ? controls.find(lies(Node.DOCUMENT_POSITION_FOLLOWING))
    : controls.findLast(lies(Node.DOCUMENT_POSITION_PRECEDING));
}
