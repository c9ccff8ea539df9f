import type { brightnessOf } from '../grayscale/brightnessOf';
import type { encodeJpx } from '../images/jpeg2000/encodeJpx';
import type { RasterImage } from './rasterImage';

export type ScalingMethod = 'bicubic' | 'average' | 'subsample';

/** What a browser does with pictures, and what stands in for it elsewhere. It takes several at once. */
export interface ImageCodec {
  /** The pixels in the order in which they are stored, whatever the camera has noted; null for what it can't read. */
  resizeJpeg(jpeg: Uint8Array, width: number, height: number, method?: ScalingMethod): Promise<RasterImage | null>;
  resize(image: RasterImage, width: number, height: number, method?: ScalingMethod): Promise<RasterImage>;
  /** Of opaque pixels. `quality` goes up to 1; one component makes a grey file. */
  encodeJpeg(image: RasterImage, quality: number, components?: 1 | 3): Promise<Uint8Array>;
  /** In place of `encodeTiledJpx`, where that can run beside. */
  encodeJpx?: typeof encodeJpx;
  /** In place of the function of that name, where it can run beside. */
  brightnessOf?: typeof brightnessOf;
}

/** For work that can't do without one. */
export function codecOr(codec: ImageCodec | undefined): ImageCodec {
  if (!codec) throw new Error('no pictures can be changed here');
  return codec;
}
