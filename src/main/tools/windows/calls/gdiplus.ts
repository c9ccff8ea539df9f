import { library, type WindowsCall } from './library';

/** What reads and draws pictures. Its functions answer 0 when all went well. */
export const gdiplus = library('gdiplus.dll');
const start: WindowsCall = gdiplus.func(
  'int32 __stdcall GdiplusStartup(_Out_ uintptr_t *token, void *version, void *answer)',
);
// Should it fail, all others say so.
start([0], Buffer.from([1, ...Array(23).fill(0)]), null);

/** Reads a PNG or JPEG file. */
export const openBitmap: WindowsCall = gdiplus.func(
  'int32 __stdcall GdipCreateBitmapFromFile(str16 path, _Out_ void **picture)',
);
