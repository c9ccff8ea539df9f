import koffi from 'koffi';

const freeText = koffi.load('ole32.dll').func('void __stdcall CoTaskMemFree(void *memory)');
const FOLDER_ID = koffi.struct({ a: 'uint32', b: 'uint16', c: 'uint16', d: koffi.array('uint8', 8) });
const getFolder: (id: object, flags: number, user: number, path: [string | null]) => number = koffi
  .load('shell32.dll')
  .func('__stdcall', 'SHGetKnownFolderPath', 'int', [
    koffi.pointer(FOLDER_ID),
    'uint32',
    'intptr_t',
    koffi.out(koffi.pointer(koffi.disposable('str16', freeText))),
  ]);

/** Windows doesn't look whether the folder is there: its server may be away. */
const KF_FLAG_DONT_VERIFY = 0x4000;

const IDS = {
  desktop: { a: 0xb4bfcc3a, b: 0xdb2c, c: 0x424c, d: [0xb0, 0x29, 0x7f, 0xe9, 0x9a, 0x87, 0xc6, 0x41] },
  documents: { a: 0xfdd39ad0, b: 0x238f, c: 0x46af, d: [0xad, 0xb4, 0x6c, 0x85, 0x48, 0x03, 0x69, 0xc7] },
  downloads: { a: 0x374de290, b: 0x123f, c: 0x4565, d: [0x91, 0x64, 0x39, 0xc4, 0x92, 0x5e, 0x46, 0x7b] },
};

/** Where this user has the folder, which he may have moved; undefined when Windows has none. */
export function knownFolder(kind: keyof typeof IDS): string | undefined {
  const path: [string | null] = [null];
  getFolder(IDS[kind], KF_FLAG_DONT_VERIFY, 0, path);
  return path[0] ?? undefined;
}
