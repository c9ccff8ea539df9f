import koffi from 'koffi';

const askSystem: (action: number, size: number, answer: [number], change: number) => boolean = koffi
  .load('user32.dll')
  .func('bool __stdcall SystemParametersInfoW(uint32 action, uint32 size, _Out_ int *answer, uint32 change)');
const SPI_GETSCREENREADER = 0x46;

/** Screen readers announce themselves to the system, but for Windows' own. */
export function findScreenReader(): boolean {
  const answer: [number] = [0];
  askSystem(SPI_GETSCREENREADER, 0, answer, 0);
  return answer[0] !== 0 || runs('narrator.exe');
}

const kernel32 = koffi.load('kernel32.dll');
const listPrograms: (kinds: number, of: number) => number = kernel32.func(
  'intptr_t __stdcall CreateToolhelp32Snapshot(uint32 kinds, uint32 of)',
);
const first = kernel32.func('bool __stdcall Process32FirstW(intptr_t list, void *entry)');
const next = kernel32.func('bool __stdcall Process32NextW(intptr_t list, void *entry)');
const close = kernel32.func('bool __stdcall CloseHandle(intptr_t list)');

const TH32CS_SNAPPROCESS = 2;
/** Of a PROCESSENTRY32W, which begins with its size and ends with the name of the program. */
const ENTRY_SIZE = 568;
const NAME_AT = 44;

function runs(program: string) {
  const entry = Buffer.alloc(ENTRY_SIZE);
  entry.writeUInt32LE(ENTRY_SIZE);
  const list = listPrograms(TH32CS_SNAPPROCESS, 0);
  let isFound = false;
  for (let more = first(list, entry); more && !isFound; more = next(list, entry)) {
    const [name = ''] = entry.toString('utf16le', NAME_AT).split('\0');
    isFound = name.toLowerCase() === program;
  }
  close(list);
  return isFound;
}
