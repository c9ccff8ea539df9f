import type { ShellWindow } from './shell';

/**
 * Puts a window on the screen that comes by itself, such as that of a print. Windows would leave it behind the program
 * in which its user works, unless it stands above all for a moment. The keyboard stays where it is.
 */
export async function revealInFront(window: ShellWindow) {
  window.setAlwaysOnTop(true);
  window.reveal();
  // Once it is there. Its user may have closed it by then.
  await window.state().catch(() => {});
  if (window.alive) window.setAlwaysOnTop(false);
}
