import { type XfaForm, XfaLayer } from '../../../pdf/opening/xfaForm';
import { nextTask } from '../../../pdf/workers/nextTask';
import { tabStops } from '../../kit/keys/focus';

type LayerParameters = Parameters<typeof XfaLayer.render>[0];

/** Links of the form open nothing. */
const INERT = {
  addLinkAttributes(link: HTMLAnchorElement, address: string) {
    link.href = '#';
    link.title = address;
    link.tabIndex = -1;
  },
  getDestinationHash: () => '#',
  getAnchorUrl: () => '#',
};

/** What is typed replaces a short answer, as with the browser's own Tab. */
export function enter(control: HTMLElement) {
  control.focus();
  if (control instanceof HTMLInputElement) control.select();
}

/** Page by page: the first is there while the others are still being made. */
export async function layPages(box: HTMLElement, { pdf, pages }: XfaForm, signal: AbortSignal) {
  box.replaceChildren();
  for (const [index, { layout, width, height }] of pages.entries()) {
    if (index) await nextTask();
    if (signal.aborted) return;
    const sheet = document.createElement('div');
    sheet.className = 'xfa-sheet';
    sheet.style.setProperty('--width', `${width}px`);
    sheet.style.setProperty('--height', `${height}px`);
    const layer = document.createElement('div');
    sheet.append(layer);
    box.append(sheet);
    XfaLayer.render({
      div: layer,
      xfaHtml: layout,
      annotationStorage: pdf.annotationStorage,
      linkService: INERT,
      intent: 'display',
    } as unknown as LayerParameters);
    // Who opens the form begins to type, or to read.
    if (index === 0 && document.activeElement?.contains(box)) enter(tabStops(box)[0] ?? box);
  }
}
