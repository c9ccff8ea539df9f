import { type Client, eventMask, type Reply } from 'x11';

interface Windows {
  root: number;
  /** Never on the screen, and so is what stands in it. */
  limbo: number;
  /** The windows that show a page. */
  pages(): Iterable<number>;
  isBrowsers(window: number): boolean;
}

/** In pixels from the top of its page, where the ribbon is otherwise. */
const LOWEST_NOTICE = 100;
/** Every X server knows this name by this number. */
const WM_NORMAL_HINTS = 40;

/**
 * The browser has notices of its own: one names the address of a page that takes the whole screen. They go to `limbo`
 * before anyone sees them. Of all its windows only they have no size yet when they are made, and the lists of what can be
 * typed into a field. These come back once they have their place: to ask for it earlier takes too long on a busy computer.
 */
export function hideNotices(client: Client, { root, limbo, pages, isBrowsers }: Windows) {
  const held = new Set<number>();
  const lists = new Set<number>();
  const ask = <Value>(request: (reply: Reply<Value>) => void) =>
    new Promise<Value>((resolve, reject) => request((error, value) => (error ? reject(error) : resolve(value))));
  async function placeOf(window: number) {
    const [size, { destX, destY }] = await Promise.all([
      ask<{ width: number } | undefined>(reply => client.GetGeometry(window, reply)),
      ask<{ destX: number; destY: number }>(reply => client.TranslateCoordinates(window, root, 0, 0, reply)),
    ]);
    return { left: destX, top: destY, width: size?.width ?? 0 };
  }
  /** The way to limbo takes a window to its corner, also when the browser has placed it already: its hints still tell where. */
  async function meantPlaceOf(window: number) {
    const place = await placeOf(window);
    if (place.left !== 0 || place.top !== 0) return place;
    const { data } = await ask<{ data: Buffer }>(reply =>
      client.GetProperty(0, window, WM_NORMAL_HINTS, 0, 0, 3, reply),
    );
    return { ...place, left: data.readInt32LE(4), top: data.readInt32LE(8) };
  }
  async function judge(window: number) {
    // A page may still be on its way to the full screen when its notice comes.
    const [place, ...behind] = await Promise.all([meantPlaceOf(window), ...[root, ...pages()].map(placeOf)]);
    const middle = ({ left, width }: typeof place) => left + width / 2;
    const isNotice = behind.some(
      page => Math.abs(middle(place) - middle(page)) <= 1 && place.top - page.top < LOWEST_NOTICE,
    );
    return { ...place, isNotice };
  }
  async function showList(window: number) {
    const { left, top, isNotice } = await judge(window);
    if (isNotice) return;
    lists.add(window);
    client.ReparentWindow(window, root, left, top);
  }
  /** On a second screen, a notice is known only once its page is there too. */
  async function judgeAgain(window: number) {
    const { isNotice } = await judge(window);
    if (isNotice && lists.delete(window)) client.ReparentWindow(window, limbo, 0, 0);
  }

  client.ChangeWindowAttributes(limbo, { eventMask: eventMask.SubstructureNotify });
  client.on('event', ({ name, wid, event, overrideRedirect, width }) => {
    if (name === 'CreateNotify' && overrideRedirect && width === 1 && isBrowsers(wid)) {
      held.add(wid);
      client.ReparentWindow(wid, limbo, 0, 0);
    }
    if (name === 'DestroyNotify') {
      held.delete(wid);
      lists.delete(wid);
    }
    // The list may be gone again.
    if (name === 'MapNotify' && event === limbo && held.delete(wid)) showList(wid).catch(() => {});
    if (name === 'ConfigureNotify') for (const list of lists) judgeAgain(list).catch(() => {});
  });
}
