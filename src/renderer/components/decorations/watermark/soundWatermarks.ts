import type { WatermarkSettings } from '../../../../core/decorations/watermark';
import type { WatermarkTemplate } from '../../../../core/decorations/watermarksFile';
import type { Base64Image } from '../../../../core/document/base64Image';
import { base64Bytes } from '../../../../core/pdf/decodeBase64';
import { unlessEmpty } from '../../../../shared/compact';
import { readImageFile } from '../../../pdf/pictures/imageFiles';
import { pdfWatermark } from './pdfWatermark';

type Item = Omit<WatermarkSettings, 'extra'>;

/**
 * The watermarks of a received list that can be drawn. Their pictures and PDF pages are taken in as the dialog does it.
 * A watermark whose picture is damaged is left out; a text only loses it.
 */
export async function soundWatermarks(received: readonly WatermarkTemplate[]): Promise<WatermarkTemplate[]> {
  const sound: WatermarkTemplate[] = [];
  for (const { name, value } of received) {
    const { extra = [], ...main } = value;
    const [first] = await soundItems([main]);
    const further = first && unlessEmpty(await soundItems(extra));
    if (first) sound.push({ name, value: { ...first, ...(further && { extra: further }) } });
  }
  return sound;
}

async function soundItems(items: readonly Item[]): Promise<Item[]> {
  const sound: Item[] = [];
  for (const { image, pdf, ...item } of items) {
    const drawn = (pdf && (await soundPdf(pdf))) || (image && (await soundImage(image)));
    if (drawn || item.kind === 'text') sound.push({ ...item, ...drawn });
  }
  return sound;
}

const soundImage = (image: Base64Image) =>
  readImageFile({ bytes: base64Bytes(image.base64) }).then(
    image => ({ image }),
    () => undefined,
  );

const soundPdf = (page: NonNullable<Item['pdf']>) =>
  pdfWatermark({
    bytes: base64Bytes(page.base64),
    pageIndex: 0,
    name: page.name,
    pageNumber: page.page,
    marked: !!page.marked,
  }).then(
    ({ pdf, image }) => ({ pdf, image }),
    () => undefined,
  );
