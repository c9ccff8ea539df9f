import { promisify } from 'node:util';
import koffi from 'koffi';

/** Node.js itself knows which file of Windows each of its numbers stands for. */
export const handleOf: (file: number) => number = koffi.load(null).func('intptr_t uv_get_osfhandle(int file)');
const finalPath = koffi
  .load('kernel32.dll')
  .func('uint32 __stdcall GetFinalPathNameByHandleW(intptr_t file, void *path, uint32 length, uint32 flags)');

/** In letters: Windows has no longer path. */
const LONGEST_PATH = 32_768;

/** Where an open file lies, as `realpath` spells it; nothing where its disk can't tell. */
export async function placeOfOpened(file: number): Promise<string | undefined> {
  const path = Buffer.alloc(2 * LONGEST_PATH);
  // A server may keep the call waiting.
  const length: number = await promisify(finalPath.async)(handleOf(file), path, LONGEST_PATH, 0);
  const place = path.toString('utf16le', 0, 2 * length);
  return place.replace(/^\\\\\?\\UNC\\/, '\\\\').replace(/^\\\\\?\\/, '') || undefined;
}
