// Pictures of the pages of letterheads and of pages imported as layers, for the window.
import type { Overlay } from '../../../core/decorations/overlays';
import { drawOnNothing, type PaperlessPage } from '../drawing/drawOnNothing';
import { type EngineDocument, enginePage, startPdf } from '../opening/engine';

/** The template's page as it is shown, upright, without its comments. */
export type TemplateImage = PaperlessPage;

type Template = Pick<Overlay, 'bytes' | 'pageIndex'>;

/** Pixels per point: for pages at their usual size, and for those that are seen larger. */
const SCALES = [2, 6];
/** Of each template: one of a thousand pages, laid page by page, would take all memory. */
const MOST_KEPT = 100;
/** The next page of a template is often wanted soon. */
const KEPT_OPEN_MS = 5000;

const images = new WeakMap<Uint8Array, Map<string, Promise<TemplateImage>>>();

/** Drawn once for all pages that show it; one that failed is tried again. `scale` is how many pixels a point needs. */
export function overlayImage({ bytes, pageIndex }: Template, index = pageIndex, scale = 1): Promise<TemplateImage> {
  const drawnAt = SCALES.find(drawn => drawn * 1.1 >= scale) ?? (SCALES.at(-1) as number);
  const known = images.get(bytes) ?? new Map<string, Promise<TemplateImage>>();
  images.set(bytes, known);
  const key = `${index} ${drawnAt}`;
  const image =
    known.get(key) ??
    withTemplate(bytes, async pdf => {
      const { rotate } = await enginePage(pdf, index);
      return drawOnNothing({ pdf, pageIndex: index }, rotate, drawnAt, true);
    }).catch(error => {
      known.delete(key);
      throw error;
    });
  // Put back at the end: the picture that was wanted last is the last to go.
  known.delete(key);
  known.set(key, image);
  if (known.size > MOST_KEPT) known.delete(known.keys().next().value as string);
  return image;
}

interface OpenTemplate {
  started: ReturnType<typeof startPdf>;
  users: number;
  ending?: ReturnType<typeof setTimeout>;
}
const open = new Map<Uint8Array, OpenTemplate>();

async function withTemplate<Result>(bytes: Uint8Array, use: (pdf: EngineDocument) => Promise<Result>) {
  const template = open.get(bytes) ?? { started: startPdf(bytes, undefined, { shared: true }), users: 0 };
  open.set(bytes, template);
  clearTimeout(template.ending);
  template.users++;
  try {
    return await use((await template.started).pdf);
  } finally {
    const end = () => {
      open.delete(bytes);
      template.started.then(({ destroy }) => destroy()).catch(() => {});
    };
    if (--template.users === 0) template.ending = setTimeout(end, KEPT_OPEN_MS);
  }
}
