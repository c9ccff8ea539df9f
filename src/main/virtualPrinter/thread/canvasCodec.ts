import mozJpeg from '@jsquash/jpeg/codec/enc/mozjpeg_enc.wasm?url&inline';
import { type Canvas, createCanvas, type Image, ImageData, loadImage } from '@napi-rs/canvas';
import { encodeSmallJpeg, setJpegEncoder } from '../../../core/images/encodeSmallJpeg';
import type { ImageCodec } from '../../../core/pictures/imageCodec';
import { jpegHeader } from '../../../core/pictures/jpegHeader';
import type { RasterImage } from '../../../core/pictures/rasterImage';
import { withoutNotes } from '../../../core/pictures/withoutNotes';

setJpegEncoder(mozJpeg);

/** A profile among its notes would change the colours, which the PDF gives a profile itself. */
const OF_COLORS = ['JFIF\0', 'Adobe'];

/** The picture codec of the core, by the canvas that the rendering engine brings along. */
export const canvasCodec: ImageCodec = {
  async resizeJpeg(jpeg, width, height) {
    const header = jpegHeader(jpeg);
    if (!header || header.colors === 4) return null;
    const picture = await loadImage(withoutNotes(jpeg, OF_COLORS) ?? jpeg).catch(() => null);
    return picture && scaled(picture, width, height);
  },
  async resize({ pixels, width: from, height: rows }, width, height) {
    const canvas = createCanvas(from, rows);
    canvas.getContext('2d').putImageData(new ImageData(new Uint8ClampedArray(pixels.buffer), from, rows), 0, 0);
    return scaled(canvas, width, height);
  },
  async encodeJpeg(image, quality, components = 3) {
    // The canvas knows no grey files.
    if (components === 1) return encodeSmallJpeg(image, quality, components);
    const { pixels, width, height } = image;
    const canvas = createCanvas(width, height);
    canvas.getContext('2d').putImageData(new ImageData(new Uint8ClampedArray(pixels.buffer), width, height), 0, 0);
    return new Uint8Array(await canvas.encode('jpeg', Math.round(100 * quality)));
  },
};

function scaled(picture: Canvas | Image, width: number, height: number): RasterImage {
  const canvas = createCanvas(width, height);
  const pen = canvas.getContext('2d');
  pen.imageSmoothingQuality = 'high';
  pen.drawImage(picture, 0, 0, width, height);
  return { width, height, pixels: new Uint8Array(pen.getImageData(0, 0, width, height).data.buffer as ArrayBuffer) };
}
