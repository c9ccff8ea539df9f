import { join } from 'node:path';
import koffi from 'koffi';
import { library } from '../calls/library';

const SIZES = [16, 32, 48, 256];

const getMetric: (which: number) => number = library('user32.dll').func('int __stdcall GetSystemMetrics(int which)');
const SMALL_ICON = 49;

const START = koffi.struct({ version: 'uint32', debug: 'void *', noThread: 'int32', noCodecs: 'int32' });
const gdiplus = library('gdiplus.dll');
const startup = gdiplus.func('GdiplusStartup', 'int', [
  koffi.out(koffi.pointer('uintptr_t')),
  koffi.pointer(START),
  'void *',
]);
const open = gdiplus.func('int __stdcall GdipCreateBitmapFromFile(str16 file, _Out_ void **picture)');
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
  check(startup([0], { version: 1, debug: null, noThread: 0, noCodecs: 0 }, null));
  check(open(file, picture));
  check(scale(picture[0], size, size, scaled, null, null));
  check(toIcon(scaled[0], icon));
  return icon[0] as number;
}
