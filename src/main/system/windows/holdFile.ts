import koffi from 'koffi';

const kernel32 = koffi.load('kernel32.dll');
const open: (...given: unknown[]) => number = kernel32.func(
  'intptr_t __stdcall CreateFileW(str16 path, uint32 access, uint32 sharing, void *, uint32 how, uint32, intptr_t)',
);
const close: (file: number) => number = kernel32.func('int32 __stdcall CloseHandle(intptr_t file)');
const GENERIC_READ = 0x80000000;
const SHARE_READING = 1;
const OPEN_EXISTING = 3;

/** Until it is released nobody can change, replace or remove the file, and others do with it only what is shared. */
export function holdFile(path: string, sharing = SHARE_READING): () => void {
  const file = open(path, GENERIC_READ, sharing, null, OPEN_EXISTING, 0, 0);
  if (file === -1) throw new Error('Windows : fichier occupé ou absent');
  return () => void close(file);
}
