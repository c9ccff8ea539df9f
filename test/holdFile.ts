const GENERIC_READ = 0x80000000;
const OPEN_EXISTING = 3;

/** On Windows: opens a file as programs do that share it less than Node.js does. Returns what closes it. */
export async function holdFile(path: string, sharing: number) {
  const kernel32 = (await import('koffi')).default.load('kernel32.dll');
  const open = kernel32.func(
    'intptr_t __stdcall CreateFileW(str16 path, uint32 access, uint32 sharing, void *, uint32 how, uint32, intptr_t)',
  );
  const file = open(path, GENERIC_READ, sharing, null, OPEN_EXISTING, 0, 0);
  if (file === -1) throw new Error(`${path} can’t be opened`);
  return () => kernel32.func('bool __stdcall CloseHandle(intptr_t file)')(file);
}
