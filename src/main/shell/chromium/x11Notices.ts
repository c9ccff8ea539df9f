import type { Client } from 'x11';

/**
 * The browser has notices of its own: one names the address of a page that takes the whole screen. They go to `limbo`
 * before anyone sees them. Of all its windows only they have no size yet when they are made, and to ask what a window is
 * takes too long on a busy computer.
 */
export function hideNotices(client: Client, limbo: number, isBrowsers: (window: number) => boolean) {
  client.on('event', ({ name, wid, overrideRedirect, width }) => {
    const isNotice = name === 'CreateNotify' && overrideRedirect && width === 1 && isBrowsers(wid);
    if (isNotice) client.ReparentWindow(wid, limbo, 0, 0);
  });
}
