import type { PageSide } from '../../bridge/member';
import type { shellPageMembers } from '../../bridge/shellPage';

/**
 * The browser gives the whole screen only within seconds of a key or a click: not to a document that opens that way,
 * nor where F11 has waited for its document. The core has no such limit.
 */
export function takeScreenAtAnyTime(shell: PageSide<typeof shellPageMembers>) {
  const page = document.documentElement;
  page.requestFullscreen = wishes =>
    Element.prototype.requestFullscreen.call(page, wishes).catch(() => shell.takeScreen());
}
