import { operator } from '../../../core/content/writeContent';
import { newDocument } from '../../../core/creation/newDocument';
import { setEntries } from '../../../core/pdf/objects';
import { uprightFrame } from '../../../core/pdf/pageBoxes';
import { savePdf } from '../../../core/pdf/savePdf';
import { contentStream } from '../../../core/pdf/streams/deflate';
import { embedPicture } from '../../../core/pictures/embedPicture';
import type { ExportSource } from './exportSource';
import type { PictureOptions } from './images/pictureOptions';
import { renderPageImages } from './renderPageImages';

const PICTURE: PictureOptions = { format: 'jpg', dpi: 200, quality: 0.85, mostPixels: 60_000_000 };

/** A PDF with nothing but a picture of each page, as large as the page is shown. */
export async function writePicturePdf({ file, doc, password, onProgress }: ExportSource) {
  const sizes = (await doc()).getPages().map(uprightFrame);
  const bytes = new Uint8Array(await file.arrayBuffer());
  const out = await newDocument();
  const pictures = renderPageImages(bytes, PICTURE, { password, onProgress });
  for (const { width, height } of sizes) {
    const { value: picture } = await pictures.next();
    const { context } = out;
    setEntries(out.addPage([width, height]).node, {
      Contents: context.register(
        await contentStream(context, ['q', operator('cm', width, 0, 0, height, 0, 0), '/Page Do', 'Q']),
      ),
      Resources: { XObject: { Page: await embedPicture(context, picture as Uint8Array) } },
    });
  }
  return { bytes: await savePdf(out) };
}
