import koffi from 'koffi';
import { library } from '../library';
import { checkCancelled, questionOwner } from './questions';
import { untilZero } from './spooler';

const DIALOG = koffi.struct({
  size: 'uint32',
  owner: 'uintptr_t',
  settings: 'void *',
  names: 'void *',
  device: 'void *',
  flags: 'uint32',
  fromPage: 'uint16',
  toPage: 'uint16',
  firstPage: 'uint16',
  lastPage: 'uint16',
  copies: 'uint16',
  program: 'void *',
  data: 'intptr_t',
  printHook: 'void *',
  setupHook: 'void *',
  printTemplate: 'void *',
  setupTemplate: 'void *',
  printResource: 'void *',
  setupResource: 'void *',
});
interface DialogValues {
  size: number;
  owner: bigint;
  settings: unknown;
  names: unknown;
  flags: number;
  copies: number;
}
const show: (values: DialogValues) => number = library('comdlg32.dll').func('__stdcall', 'PrintDlgW', 'int32', [
  koffi.inout(koffi.pointer(DIALOG)),
]);

const kernel = library('kernel32.dll');
const allocate: (how: number, size: number) => unknown = kernel.func(
  'void * __stdcall GlobalAlloc(uint32 how, uintptr_t size)',
);
const lock: (memory: unknown) => unknown = kernel.func('void * __stdcall GlobalLock(void *memory)');
const unlock: (memory: unknown) => number = kernel.func('int32 __stdcall GlobalUnlock(void *memory)');
const sizeOf: (memory: unknown) => number = kernel.func('uintptr_t __stdcall GlobalSize(void *memory)');
const MOVEABLE = 2;

const SORTED = 0x10;
const WITHOUT_PAGES = 8;
const WITHOUT_SELECTION = 4;
const WITHOUT_FILE = 0x100000;

export interface PrinterChoice {
  printerName: string;
  settings: Buffer;
  copies: number;
  collate: boolean;
}

/** Has the user choose a printer and how it prints. Undefined when he gives up. */
export function askForPrinter(proposed: string | undefined): PrinterChoice | undefined {
  const values: DialogValues = {
    size: koffi.sizeof(DIALOG),
    owner: questionOwner(),
    // The dialog finds the settings by the name.
    settings: null,
    names: proposed ? shared(namesOf(proposed)) : null,
    flags: SORTED | WITHOUT_PAGES | WITHOUT_SELECTION | WITHOUT_FILE,
    copies: 1,
  };
  if (!show(values)) return checkCancelled();
  const names = contentOf(values.names);
  return {
    printerName: untilZero(names.subarray(2 * names.readUInt16LE(PRINTER))),
    settings: contentOf(values.settings),
    copies: values.copies,
    collate: Boolean(values.flags & SORTED),
  };
}

/** Where a DEVNAMES says at which letter the name of the printer begins. */
const PRINTER = 2;

/** Driver and port are left empty, as Windows finds them by the name of the printer. */
function namesOf(printer: string): Buffer {
  const head = Buffer.alloc(8);
  const letters = head.length / 2;
  head.writeUInt16LE(letters, 0);
  head.writeUInt16LE(letters + 1, PRINTER);
  head.writeUInt16LE(letters, 4);
  return Buffer.concat([head, Buffer.from(`\0${printer}\0`, 'utf16le')]);
}

/** In memory that the dialog may free and replace. */
function shared(content: Buffer): unknown {
  const memory = allocate(MOVEABLE, content.length);
  Buffer.from(koffi.view(lock(memory), content.length)).set(content);
  unlock(memory);
  return memory;
}

function contentOf(memory: unknown): Buffer {
  const content = Buffer.from(Buffer.from(koffi.view(lock(memory), Number(sizeOf(memory)))));
  unlock(memory);
  return content;
}
