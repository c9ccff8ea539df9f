import { setTimeout as delay } from 'node:timers/promises';
import type { Door } from './pagePort';

/** In ms. */
const LONGEST_WAY = 5000;

export type FirstPage = ReturnType<typeof expectFirstPage>;

/** The page that the browser opens by itself as it starts, in the window that the arranger catches next. */
export function expectFirstPage(door: Door, caught: Promise<number | null | undefined>) {
  let tell: (id: string | null) => void = () => {};
  const came = new Promise<string | null>(resolve => {
    tell = resolve;
  });
  let isAwaited = true;
  return {
    /** Hears of each new page, and whether it is this one. One that comes too late is none. */
    meet(id: string, url: string) {
      isAwaited &&= url === door.address;
      tell(isAwaited ? id : null);
      return isAwaited;
    },
    /** Null when the browser has opened another one instead, or not in a window of the app. */
    async arrival() {
      const late = delay(LONGEST_WAY, [null, null] as const, { ref: false });
      const [id, handle] = await Promise.race([Promise.all([came, caught]), late]);
      if (id !== null && handle !== null) return { id, handle };
      isAwaited = false;
      return null;
    },
    leadTo: door.leadTo,
    came,
  };
}
