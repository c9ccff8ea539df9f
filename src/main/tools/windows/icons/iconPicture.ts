import { join } from 'node:path';
import { gdiplus, openBitmap } from '../calls/gdiplus';
import { library } from '../calls/library';

const SIZES = [16, 32, 48, 256];

const getMetric: (which: number) => number = library('user32.dll').func('int __stdcall GetSystemMetrics(int which)');
const SMALL_ICON = 49;

const scale = gdiplus.func(
  'int __stdcall GdipGetImageThumbnail(void *picture, uint32 width, uint32 height, _Out_ void **scaled, void *mayStop, void *data)',
);
const toIcon = gdiplus.func('int __stdcall GdipCreateHICONFromBitmap(void *picture, _Out_ intptr_t *icon)');

/** The program's icon in the size that icons near the clock have on this screen. `folder` has it in several. */
export function iconPicture(folder: string): number {
  const size = getMetric(SMALL_ICON);
  const file = join(folder, `icon-${SIZES.find(larger => larger >= size) ?? SIZES.at(-1)}.png`);
  const [picture, scaled, icon] = [[null], [null], [0]];
  const check = (status: number) => {
    if (status !== 0) throw new Error(`${file} : GDI+ ${status}`);
  };
  check(openBitmap(file, picture));
  check(scale(picture[0], size, size, scaled, null, null));
  check(toIcon(scaled[0], icon));
  return icon[0] as number;
}
