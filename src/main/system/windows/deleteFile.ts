import { toNamespacedPath } from 'node:path';
import koffi from 'koffi';

const deleteFileW: (path: string) => boolean = koffi
  .load('kernel32.dll')
  .func('bool __stdcall DeleteFileW(str16 path)');

/** For a file that its user may delete, but not change in the least: Node.js asks for the right to change attributes too. */
export const deleteFile = (path: string) => deleteFileW(toNamespacedPath(path));
