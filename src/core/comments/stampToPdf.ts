import { newDocument } from '../creation/newDocument';
import type { Rgb } from '../geometry/color';
import { setEntries } from '../pdf/objects';
import type { PDFDocument } from '../pdf/pdflib';
import { savePdf } from '../pdf/savePdf';
import { contentStream } from '../pdf/streams/deflate';
import { latin1Bytes } from '../pdf/strings';
import { layPictureUnder } from '../pictures/layPictureUnder';
import { fontsIn } from '../systemFonts/drawPiece';
import { createFontsFor } from '../systemFonts/fontsFor';
import { foreignLetters } from '../systemFonts/foreignLetters';
import { letterFonts } from '../systemFonts/systemFonts';
import type { CustomStamp } from './customStamp';
import { drawTextStamp } from './file/drawText';
import { textStampSize } from './stamps';

/** Readers show no larger page. */
const LONGEST_SIDE = 14_400;

/** A document of one page, as large as the stamp. A date or an author come only when it is placed. */
export async function stampToPdf({ label, color = [0, 0, 0], image }: CustomStamp): Promise<Uint8Array> {
  const out = await newDocument(label);
  out.setCreator('Ostrel PDF');
  if (image) {
    const scale = Math.min(1, LONGEST_SIDE / Math.max(image.width, image.height));
    const page = out.addPage([image.width * scale, image.height * scale]);
    await layPictureUnder(page, latin1Bytes(atob(image.base64)));
  } else {
    await addTextPage(out, label, color);
  }
  return savePdf(out);
}

async function addTextPage(out: PDFDocument, label: string, color: Rgb) {
  const texts = [{ text: label, font: { bold: true, italic: false } }];
  const fontsFor = await createFontsFor(out, await letterFonts(foreignLetters(texts)));
  const { width, height } = textStampSize(label);
  const Resources = out.context.obj({});
  const stamp = { rect: [0, 0, width, height], rotation: 0, label, color } as const;
  const content = await contentStream(out.context, drawTextStamp(stamp, fontsIn(Resources, fontsFor)));
  setEntries(out.addPage([width, height]).node, { Resources, Contents: out.context.register(content) });
}
