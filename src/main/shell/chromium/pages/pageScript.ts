import type { TitleBar } from '../desktop/windowArranger';

/** By this name the script below, and it alone, speaks to the shell. */
export const BINDING = 'tellShell';
export const WORLD = 'Ostrel PDF';
/** Of the title bar, until the browser has read the page's own colour. */
const MANIFEST_COLOR = 0x0d182c;

/**
 * What the script tells: the page gained or lost the keyboard, the pointer did something at a point of the screen, or
 * its title bar is new.
 */
export type PageNews =
  | { has: 'focus' | 'blur' }
  | { has: 'pointer'; x: number; y: number }
  | { has: 'titleBar'; bar: (Omit<TitleBar, 'color'> & { color: string }) | null };

/** Of a colour as our pages write it: in hexadecimal, alone or mixed with a trace of another one, or as computed. */
export function colorNumber(written: string) {
  const [, hex] = /#([\da-f]+)/i.exec(written) ?? [];
  const parts = hex
    ? (hex.length < 6 ? hex.replace(/./g, '$&$&') : hex).match(/../g)?.map(part => Number.parseInt(part, 16))
    : /^rgba?\((\d+), (\d+), (\d+)/.exec(written)?.slice(1).map(Number);
  if (!parts) return MANIFEST_COLOR;
  const [red = 0, green = 0, blue = 0] = parts;
  return (red << 16) + (green << 8) + blue;
}

/**
 * Runs in a world of its own in every page, error pages included; the page's own scripts don't see it. What it does before
 * the page is read delays that.
 */
export const PAGE_SCRIPT = `
  if (window === top && location.href !== 'about:blank') {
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
    const followTitleBar = () => {
      const overlaid = matchMedia('(display-mode: window-controls-overlay)');
      const theme = document.querySelector('meta[name=theme-color]');
      const tellTitleBar = () => {
        const { right, height } = overlay.getTitlebarAreaRect();
        const [buttons, color] = [innerWidth - right, theme?.content ?? ''];
        tell({ has: 'titleBar', bar: overlaid.matches ? { buttons, height, scale: devicePixelRatio, color } : null });
      };
      overlay.addEventListener('geometrychange', tellTitleBar);
      // Of a new title bar and a new window size either may be told first, with the other's old size.
      addEventListener('resize', tellTitleBar);
      overlaid.addEventListener('change', tellTitleBar);
      if (theme) new MutationObserver(tellTitleBar).observe(theme, { attributeFilter: ['content'] });
      tellTitleBar();
    };
    if (overlay && document.readyState === 'loading') addEventListener('DOMContentLoaded', followTitleBar);
    else if (overlay) followTitleBar();
  }`;
