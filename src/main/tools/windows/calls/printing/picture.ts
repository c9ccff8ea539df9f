import { french } from '../../../../../core/i18n';
import { gdiplus, openBitmap } from '../gdiplus';
import type { WindowsCall } from '../library';

const decode: WindowsCall = gdiplus.func('int32 __stdcall GdipImageForceValidation(void *picture)');
const getWidth: WindowsCall = gdiplus.func('int32 __stdcall GdipGetImageWidth(void *picture, _Out_ uint32 *width)');
const getHeight: WindowsCall = gdiplus.func('int32 __stdcall GdipGetImageHeight(void *picture, _Out_ uint32 *height)');
const bitmapOver: WindowsCall = gdiplus.func(
  'int32 __stdcall GdipCreateBitmapFromScan0(int32 width, int32 height, int32 lineBytes, int32 format, void *pixels, _Out_ void **bitmap)',
);
const graphicsOf: WindowsCall = gdiplus.func(
  'int32 __stdcall GdipGetImageGraphicsContext(void *bitmap, _Out_ void **graphics)',
);
const draw: WindowsCall = gdiplus.func(
  'int32 __stdcall GdipDrawImageRectRectI(void *graphics, void *picture, int32, int32, int32, int32, int32, int32, int32, int32, int32 unit, void *, void *, void *)',
);
const finish: WindowsCall = gdiplus.func('int32 __stdcall GdipFlush(void *graphics, int32 wait)');
const endGraphics: WindowsCall = gdiplus.func('int32 __stdcall GdipDeleteGraphics(void *graphics)');
const dispose: WindowsCall = gdiplus.func('int32 __stdcall GdipDisposeImage(void *picture)');

const RGB24 = 0x21808;
const PIXELS = 2;
const WHITE = 0xff;

/** In bytes. A plan of many square metres would not fit into one piece for a driver. */
const BAND = 32 << 20;

/** Part of a picture as Windows draws it: lines from top to bottom, each a multiple of four bytes, as blue, green, red. */
export interface Band {
  top: number;
  height: number;
  pixels: Buffer;
}

export interface Picture {
  width: number;
  height: number;
  /** On white paper. Each band takes the place of the one before. */
  bands(): Iterable<Band>;
  close(): void;
}

/** Opens a PNG or JPEG file, which is free again once the picture is closed. */
export function openPicture(path: string): Picture {
  const picture = made(result => openBitmap(path, result));
  const [width, height] = [getWidth, getHeight].map(read => {
    const found = [0];
    check(read(picture, found));
    return found[0] ?? 0;
  }) as [number, number];

  return {
    width,
    height,
    *bands() {
      // Or each band would read the file anew.
      check(decode(picture));
      const lineBytes = Math.ceil((width * 3) / 4) * 4;
      // All alike: of a last one of few lines, nothing may come onto the paper.
      const most = Math.ceil(height / Math.ceil((lineBytes * height) / BAND));
      const pixels = Buffer.alloc(lineBytes * most);
      for (let top = 0; top < height; top += most) {
        const lines = Math.min(most, height - top);
        pixels.fill(WHITE);
        const bitmap = made(result => bitmapOver(width, lines, lineBytes, RGB24, pixels, result));
        const graphics = made(result => graphicsOf(bitmap, result));
        check(draw(graphics, picture, 0, 0, width, lines, 0, top, width, lines, PIXELS, null, null, null));
        finish(graphics, 1);
        endGraphics(graphics);
        dispose(bitmap);
        yield { top, height: lines, pixels };
      }
    },
    close: () => void dispose(picture),
  };
}

function made(make: (result: unknown[]) => number): unknown {
  const result = [null];
  check(make(result));
  return result[0];
}

function check(status: number) {
  if (status !== 0) throw new Error(french('Impression interrompue : recommencez.'));
}
