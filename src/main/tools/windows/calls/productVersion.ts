import koffi from 'koffi';
import { library } from './library';

const versions = library('version.dll');
const sizeOf: (how: number, path: string, ignored: null) => number = versions.func(
  'uint32 __stdcall GetFileVersionInfoSizeExW(uint32 how, str16 path, void *ignored)',
);
const read: (how: number, path: string, ignored: number, size: number, into: Buffer) => number = versions.func(
  'int32 __stdcall GetFileVersionInfoExW(uint32 how, str16 path, uint32 ignored, uint32 size, void *into)',
);
const query: (from: Buffer, name: string, found: [unknown], length: [number]) => number = versions.func(
  'int32 __stdcall VerQueryValueW(void *from, str16 name, _Out_ void **found, _Out_ uint32 *length)',
);
/** From the file itself: otherwise texts come from one beside it, if there is such a one for the user's language. */
const ITSELF = 2;

/** The `ProductVersion` of a program's version resource; empty without one. */
export function productVersion(path: string): string {
  const size = sizeOf(ITSELF, path, null);
  const resource = Buffer.alloc(size);
  if (!size || !read(ITSELF, path, 0, size, resource)) return '';
  const find = (name: string) => {
    const found: [unknown] = [null];
    const length: [number] = [0];
    return query(resource, name, found, length) && length[0] ? found[0] : undefined;
  };
  const languages = find('\\VarFileInfo\\Translation');
  if (!languages) return '';
  const [language, letters] = [0, 2].map(at => koffi.decode(languages, at, 'uint16').toString(16).padStart(4, '0'));
  const text = find(`\\StringFileInfo\\${language}${letters}\\ProductVersion`);
  return text ? koffi.decode.string16(text) : '';
}
