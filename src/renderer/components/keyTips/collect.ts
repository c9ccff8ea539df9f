// The key tips are read from the screen, so they serve any ribbon.
import { assignKeyTips, tabKeyTips } from '../../../core/ribbon/keyTipCodes';
import { reachable, usableControls } from '../kit/keys/focus';

/** The tabs and the title bar; the panel of a tab; an open menu, or the navigation of the File view. */
export type Level = 'tabs' | 'commands' | 'menu';

export interface Tip {
  code: string;
  control: HTMLElement;
  /** The middle of its badge's upper edge, in the window. */
  left: number;
  top: number;
}

/** A typed 1 is the first: there can be no 10. */
const QUICK_CODES = [...'123456789'];

const labelOf = (control: HTMLElement) =>
  control.querySelector('.ribbon-label, .menu-item-label')?.textContent ||
  control.ariaLabel ||
  control.closest('label')?.textContent ||
  control.textContent ||
  control.title;

function tipsOf(controls: readonly HTMLElement[], codes: readonly string[], above?: number): Tip[] {
  return controls.flatMap((control, index) => {
    const { left, top, width, height, bottom } = control.getBoundingClientRect();
    const rise = above ?? (control.matches('.large') && 6);
    const at = rise ? { left: left + width / 2, top: bottom - rise } : { left: left + 9, top: top + height / 2 - 8 };
    const code = codes[index];
    return code ? { code, control, left: Math.round(at.left), top: Math.round(at.top) } : [];
  });
}

export function collect(level: Level): Tip[] {
  if (level === 'tabs') {
    const tabs = reachable('.ribbon-file, .ribbon-tab');
    // A button keeps its number while others are grey: people type these blindly.
    const quick = [...document.querySelectorAll<HTMLElement>('.qat-button')];
    const usable = usableControls(document.body, '.ribbon-file, .ribbon-tab, .qat-button');
    return [...tipsOf(tabs, tabKeyTips(tabs.map(labelOf)), 4), ...tipsOf(quick, QUICK_CODES, 4)].filter(({ control }) =>
      usable.includes(control),
    );
  }
  const [container] =
    level === 'commands' ? reachable('.ribbon-panel') : [...reachable('.ribbon-menu'), ...reachable('.backstage-nav')];
  if (!container) return [];
  const { left, right } = container.getBoundingClientRect();
  const controls = [...container.querySelectorAll<HTMLElement>('button, select, input')];
  const usable = usableControls(container).filter(control => {
    const box = control.getBoundingClientRect();
    return box.left + box.width / 2 >= left && box.left + box.width / 2 <= right;
  });
  return tipsOf(controls, assignKeyTips(controls.map(labelOf))).filter(({ control }) => usable.includes(control));
}
