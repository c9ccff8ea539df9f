import { dialogMembers, fileDialogMembers, messageBoxMembers } from '../../../bridge/dialogs';
import { pageSide } from '../../../bridge/pageSide';
import { tabStops } from '../../components/kit/keys/focus';
import { line } from '../../desktop';
import { applyTheme, loadTheme } from '../../look/theme';

applyTheme(loadTheme());
// The system paints the ground of its buttons in the title bar.
const { backgroundColor } = getComputedStyle(document.documentElement);
document.querySelector('meta[name=theme-color]')?.setAttribute('content', backgroundColor);

export const core = pageSide({ ...dialogMembers, ...messageBoxMembers, ...fileDialogMembers }, line);

/** An element that the page's HTML has. */
export const byId = <Kind extends Element = HTMLElement>(id: string) => document.getElementById(id) as unknown as Kind;

/** The keyboard stays in the dialog: the browser would go on to its own buttons in the title bar. */
addEventListener('keydown', event => {
  if (event.key !== 'Tab') return;
  const stops = tabStops(document.querySelector<HTMLElement>('dialog[open]') ?? document.body);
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
