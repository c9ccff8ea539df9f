import { type Client, eventMask, type Reply } from 'x11';

interface Windows {
  root: number;
  /** Never on the screen, and so is what stands in it. */
  limbo: number;
  /** Those that show a page. */
  pages(): Iterable<number>;
  isBrowsers(window: number): boolean;
}

/** In pixels from the top of its page, where the ribbon is otherwise. */
const LOWEST_NOTICE = 100;

/**
 * The browser has notices of its own: one names the address of a page that takes the whole screen. They go to `limbo`
 * before anyone sees them. Of all its windows only they have no size yet when they are made, and the lists of what can be
 * typed into a field. These come back once they have their place: to ask for it earlier takes too long on a busy computer.
 */
export function hideNotices(client: Client, { root, limbo, pages, isBrowsers }: Windows) {
  const held = new Set<number>();
  const ask = <Value>(request: (reply: Reply<Value>) => void) =>
    new Promise<Value>((resolve, reject) => request((error, value) => (error ? reject(error) : resolve(value))));
  async function placeOf(window: number) {
    const [size, { destX, destY }] = await Promise.all([
      ask<{ width: number } | undefined>(reply => client.GetGeometry(window, reply)),
      ask<{ destX: number; destY: number }>(reply => client.TranslateCoordinates(window, root, 0, 0, reply)),
    ]);
    return { left: destX, top: destY, middle: destX + (size?.width ?? 0) / 2 };
  }
  async function showList(window: number) {
    const { left, top, middle } = await placeOf(window);
    const shown = await Promise.all(Array.from(pages(), placeOf));
    const isNotice = shown.some(page => Math.abs(middle - page.middle) <= 1 && top - page.top < LOWEST_NOTICE);
    if (!isNotice) client.ReparentWindow(window, root, left, top);
  }

  client.ChangeWindowAttributes(limbo, { eventMask: eventMask.SubstructureNotify });
  client.on('event', ({ name, wid, event, overrideRedirect, width }) => {
    if (name === 'CreateNotify' && overrideRedirect && width === 1 && isBrowsers(wid)) {
      held.add(wid);
      client.ReparentWindow(wid, limbo, 0, 0);
    }
    if (name === 'DestroyNotify') held.delete(wid);
    // It may be gone again.
    if (name === 'MapNotify' && event === limbo && held.delete(wid)) showList(wid).catch(() => {});
  });
}
