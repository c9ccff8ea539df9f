import { PRINT_DIALOG_OPEN } from '../../../bridge/journal';
import { noteStep } from '../../activityNotes';
import { nextTask } from '../workers/nextTask';
import { type DrawnSheet, drawSheets, type SheetsWanted } from './drawSheets';

const PRINT_DIALOG_CLOSED = 'boîte d’impression de Windows fermée';

interface Print extends SheetsWanted {
  /** By which the print is found in the printer's queue. */
  title: string;
  /** What has to be done before the dialog opens. */
  ready: Promise<unknown>;
}

/**
 * Prints finished sheets through the system's dialog, each on its own size of paper. The page can't tell whether the
 * user has printed or cancelled: the core's `printEnded` does.
 */
export async function printPdf(bytes: Uint8Array, { title, ready, ...wanted }: Print) {
  const frame = document.createElement('iframe');
  const { title: usual } = document;
  const addresses: string[] = [];
  try {
    const sheets: PicturedSheet[] = [];
    for await (const { blob, width, height } of drawSheets(bytes, wanted)) {
      const address = URL.createObjectURL(blob);
      addresses.push(address);
      sheets.push({ address, width, height });
    }
    hide(frame);
    // The page answers in between: a frame takes its time.
    await nextTask();
    document.body.append(frame);
    await nextTask();
    const { contentWindow: inner, contentDocument: paper } = frame;
    if (!inner || !paper) throw new Error('the browser gives no frame to print');
    // The browser names the print after the page.
    document.title = title;
    await fillFrame(paper, sheets);
    await ready;
    inner.focus();
    noteStep(PRINT_DIALOG_OPEN);
    // The page stands still until the dialog is closed.
    inner.print();
    noteStep(PRINT_DIALOG_CLOSED);
  } finally {
    frame.remove();
    document.title = usual;
    for (const address of addresses) URL.revokeObjectURL(address);
  }
}

type PicturedSheet = Omit<DrawnSheet, 'blob'> & { address: string };

function hide(frame: HTMLIFrameElement) {
  frame.ariaHidden = 'true';
  frame.tabIndex = -1;
  frame.style.cssText =
    'position: fixed; right: 0; bottom: 0; width: 0; height: 0; border: 0; opacity: 0; pointer-events: none';
}

/** The document of a print: one box for each sheet, and a named format of paper for each size. */
async function fillFrame(paper: Document, sheets: readonly PicturedSheet[]) {
  const formats = new Map<string, string>();
  const loaded: Promise<unknown>[] = [];
  const boxes = sheets.map(({ address, width, height }) => {
    const size = `${width.toFixed(3)}in ${height.toFixed(3)}in`;
    const format = formats.get(size) ?? `f${formats.size}`;
    formats.set(size, format);

    const box = paper.createElement('div');
    box.style.cssText = `page: ${format}; width: ${width}in; height: ${height}in`;
    const picture = paper.createElement('img');
    picture.alt = '';
    picture.src = address;
    loaded.push(new Promise(resolve => Object.assign(picture, { onload: resolve, onerror: resolve })));
    box.append(picture);
    return box;
  });

  const style = paper.createElement('style');
  style.textContent = [
    '@page { margin: 0 }',
    ...Array.from(formats, ([size, format]) => `@page ${format} { size: ${size}; margin: 0 }`),
    'html, body { margin: 0; padding: 0; background: white }',
    'div { overflow: hidden; break-after: page; break-inside: avoid }',
    'div:last-child { break-after: auto }',
    'img { display: block; width: 100%; height: 100% }',
  ].join('\n');
  paper.head.append(style);
  paper.body.replaceChildren(...boxes);
  // The browser reads their pixels when it prints. One that can't be read is printed as the frame shows it.
  await Promise.all(loaded);
}
