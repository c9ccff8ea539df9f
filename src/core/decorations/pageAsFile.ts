import { clamp } from '../../shared/clamp';
import type { Size } from '../geometry/geometry';
import { setEntries } from '../pdf/objects';
import { PDFDocument } from '../pdf/pdflib';
import { savePdf } from '../pdf/savePdf';
import { contentStream } from '../pdf/streams/deflate';
import { openTemplate } from './openTemplate';

interface PageFile {
  bytes: Uint8Array;
  size: Size;
  /** How many pages the given file has. */
  pages: number;
}

/**
 * A page of a file as a PDF of its own that holds only what it draws, upright with its corner at the origin: no comments,
 * fields or links, which would come along into every document that shows it. Fails when the page is damaged.
 */
export async function pageAsFile(file: Uint8Array, index: number): Promise<PageFile> {
  const out = await PDFDocument.create({ updateMetadata: false });
  const template = await openTemplate(file, out, false);
  const { drawing, size } = await template.page(clamp(index, 0, template.pageCount - 1));
  const page = out.addPage([size.width, size.height]);
  const content = await contentStream(out.context, ['/Page Do']);
  setEntries(page.node, {
    Contents: out.context.register(content),
    Resources: out.context.obj({ XObject: { Page: drawing } }),
  });
  return { bytes: await savePdf(out), size, pages: template.pageCount };
}
