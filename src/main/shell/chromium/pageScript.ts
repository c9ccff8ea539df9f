/** By this name the script below, and it alone, speaks to the shell. */
export const BINDING = 'tellShell';
export const WORLD = 'Ostrel PDF';

/** What the script tells: the page gained or lost the keyboard, or the pointer did something at a point of the screen. */
export type PageNews = { has: 'focus' | 'blur' } | { has: 'pointer'; x: number; y: number };

/** Runs in a world of its own in every page, error pages included; the page's own scripts don't see it. */
export const PAGE_SCRIPT = `
  if (window === top) {
    const tell = news => ${BINDING}(JSON.stringify(news));
    // The core alone closes a page: the browser asks first, and the shell answers for it.
    addEventListener('beforeunload', event => event.preventDefault());
    for (const has of ['focus', 'blur']) {
      addEventListener(has, event => event.target === window && tell({ has }));
    }
    for (const type of ['pointerdown', 'pointerup', 'dragend']) {
      addEventListener(type, event => tell({ has: 'pointer', x: event.screenX, y: event.screenY }), true);
    }
  }`;
