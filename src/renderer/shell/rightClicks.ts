import type { PageSide } from '../../bridge/member';
import type { shellPageMembers } from '../../bridge/shellPage';
import { afterPage } from './afterPage';
import type { PopUpMenu } from './popUpMenu';

const TEXT_INPUTS = 'text search url tel email password number'.split(' ');

/** Tells the shell of each right-click that the page leaves to it, and shows the menus with which the core answers. */
export function answerRightClicks(shell: PageSide<typeof shellPageMembers>) {
  let lastClick: MouseEvent | null = null;
  let menu: PopUpMenu | null = null;

  const remember = (click: MouseEvent) => {
    lastClick = click;
  };
  addEventListener('contextmenu', remember, true);
  afterPage('contextmenu', async click => {
    if (click.defaultPrevented) return;
    click.preventDefault();
    shell.editMenuAsked({ x: click.clientX, y: click.clientY, ...(await editFacts(click.composedPath()[0])) });
  });

  shell.popUpMenu(async lines => {
    const { showPopUpMenu } = await import('./popUpMenu');
    menu?.remove();
    menu = showPopUpMenu(lines, lastClick ?? new MouseEvent('contextmenu'), position => {
      menu = null;
      shell.menuChosen(position);
    });
  });
  // The first script of the page listens first: no shortcut of the page sees the keys of an open menu.
  addEventListener('keydown', press => menu?.takeKey(press), true);
}

/** What the standard edit actions could do in a field that was clicked, and so has the focus. */
async function editFacts(target: EventTarget | undefined) {
  const rich = target instanceof HTMLElement && target.isContentEditable;
  const editable = rich || isTextField(target);
  const can = (action: string) => editable && document.queryCommandEnabled(action);
  return {
    editable,
    canUndo: can('undo'),
    canCut: can('cut'),
    canCopy: can('copy'),
    canPaste: editable && (await holdsPastable(rich)),
  };
}

const isTextField = (target: unknown) =>
  (target instanceof HTMLTextAreaElement ||
    (target instanceof HTMLInputElement && TEXT_INPUTS.includes(target.type))) &&
  !target.disabled &&
  !target.readOnly;

/** Whether the clipboard holds a text or, for a rich field, anything at all. */
async function holdsPastable(rich: boolean) {
  try {
    if (await navigator.clipboard.readText()) return true;
    return rich && (await navigator.clipboard.read()).some(item => item.types.length > 0);
  } catch {
    // A clipboard that can't be looked at may still be pasted.
    return true;
  }
}
