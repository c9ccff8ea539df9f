import { jpegHeader } from '../../../core/pictures/jpegHeader';

/**
 * A photograph upright, with at least `pixels` on its longer side: its decoder leaves out what would be too fine to be
 * seen, which takes a tenth of the time and of the memory. Nothing for any other picture.
 */
export async function readReducedJpeg(data: Uint8Array<ArrayBuffer>, pixels: number) {
  const header = jpegHeader(data);
  if (!header) return undefined;
  const scale = Math.min(1, pixels / Math.max(header.width, header.height));
  const decoder = new ImageDecoder({
    data,
    type: 'image/jpeg',
    desiredWidth: Math.ceil(header.width * scale),
    desiredHeight: Math.ceil(header.height * scale),
  });
  try {
    const { image } = await decoder.decode();
    return await createImageBitmap(image).finally(() => image.close());
  } catch {
    // What it can't read is tried the usual way.
    return undefined;
  } finally {
    decoder.close();
  }
}
