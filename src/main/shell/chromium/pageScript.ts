import type { TitleBar } from './windowArranger';

/** By this name the script below, and it alone, speaks to the shell. */
export const BINDING = 'tellShell';
export const WORLD = 'Ostrel PDF';
/** Of the title bar, until the browser has read the page's own colour. */
const MANIFEST_COLOR = '#0d182c';

/**
 * What the script tells: the page gained or lost the keyboard, the pointer did something at a point of the screen, or
 * its title bar is new.
 */
export type PageNews =
  { has: 'focus' | 'blur' } | { has: 'pointer'; x: number; y: number } | { has: 'titleBar'; bar: TitleBar | null };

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

    const overlay = navigator.windowControlsOverlay;
    const overlaid = matchMedia('(display-mode: window-controls-overlay)');
    const paint = new OffscreenCanvas(1, 1).getContext('2d', { willReadFrequently: true });
    const tellTitleBar = () => {
      const { right, height } = overlay.getTitlebarAreaRect();
      paint.fillStyle = document.querySelector('meta[name=theme-color]')?.content ?? '${MANIFEST_COLOR}';
      paint.fillRect(0, 0, 1, 1);
      const [red, green, blue] = paint.getImageData(0, 0, 1, 1).data;
      const color = (red << 16) + (green << 8) + blue;
      const buttons = innerWidth - right;
      tell({ has: 'titleBar', bar: overlaid.matches ? { buttons, height, scale: devicePixelRatio, color } : null });
    };
    if (overlay) {
      overlay.addEventListener('geometrychange', tellTitleBar);
      // Either may come first, and still finds the other's old size.
      addEventListener('resize', tellTitleBar);
      overlaid.addEventListener('change', tellTitleBar);
      addEventListener('DOMContentLoaded', tellTitleBar);
      new MutationObserver(tellTitleBar).observe(document, { subtree: true, attributeFilter: ['content'] });
      tellTitleBar();
    }
  }`;
