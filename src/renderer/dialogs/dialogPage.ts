import { dialogMembers, fileDialogMembers, messageBoxMembers } from '../../bridge/dialogs';
import { pageSide } from '../../bridge/pageSide';
import { line } from '../desktop';

export const core = pageSide({ ...dialogMembers, ...messageBoxMembers, ...fileDialogMembers }, line);

/** An element that the page's HTML has. */
export const byId = <Kind extends Element = HTMLElement>(id: string) => document.getElementById(id) as unknown as Kind;

/** Elsewhere the browser has its own use for these keys: print, reload, open a window. */
addEventListener('keydown', event => {
  const { key, ctrlKey, altKey } = event;
  const isEditing = 'acvxyz'.includes(key.toLowerCase());
  if (!altKey && (/^F\d+$/.test(key) || (ctrlKey && key.length === 1 && !isEditing))) event.preventDefault();
});

/** The keyboard stays in the dialog: the browser would go on to its own buttons in the title bar. */
addEventListener('keydown', event => {
  if (event.key !== 'Tab') return;
  const scope = document.querySelector('dialog[open]') ?? document;
  const stops = [...scope.querySelectorAll<HTMLElement>('button, input, select, [tabindex]')].filter(
    element => element.tabIndex >= 0 && !element.matches(':disabled') && element.checkVisibility(),
  );
  const [last, next] = event.shiftKey ? [stops[0], stops.at(-1)] : [stops.at(-1), stops[0]];
  if (document.activeElement !== last) return;
  event.preventDefault();
  next?.focus();
});

/** Asks for the window, with this room for the page. */
export function showWindow(width: number, height: number) {
  // The window's frame comes on top, where the system draws one.
  core.dialogDrawn(width + outerWidth - innerWidth, height + outerHeight - innerHeight);
}
