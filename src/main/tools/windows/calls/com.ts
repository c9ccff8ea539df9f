import koffi from 'koffi';
import { library, type WindowsCall } from './library';
import { WindowsError } from './windowsError';

/** Objects of Windows that are reached by tables of their functions. */
export type ComPointer = unknown;

const start: (reserved: null, kind: number) => number = library('ole32.dll').func(
  'int32 __stdcall CoInitializeEx(void *reserved, uint32 kind)',
);
const createInstance: WindowsCall = library('ole32.dll').func(
  'int32 __stdcall CoCreateInstance(void *kind, void *outer, uint32 where, void *as, _Out_ void **made)',
);
const POINTER = koffi.sizeof('void *');
const ONE_THREAD = 2;
const IN_PROCESS = 1;
const LOCAL_SERVER = 4;

let isStarted = false;
/** Before anything else of COM, in each process. */
export function startCom() {
  if (!isStarted) start(null, ONE_THREAD);
  isStarted = true;
}

/** "DC1C5A9C-E88A-4DDE-A5A1-60F82A20AEF7" as it lies in memory. */
export function guid(text: string): Buffer {
  const bytes = Buffer.from(text.replaceAll('-', ''), 'hex');
  bytes.subarray(0, 4).reverse();
  bytes.subarray(4, 6).reverse();
  bytes.subarray(6, 8).reverse();
  return bytes;
}

/** A new object of the kind, as one that has the functions of `as`. Both are results of `guid`. */
export function createObject(kind: Buffer, as: Buffer): ComPointer {
  startCom();
  const made: [ComPointer] = [null];
  check(createInstance(kind, null, IN_PROCESS | LOCAL_SERVER, as, made));
  return made[0];
}

/** Throws what a negative result means; others pass. */
export function check(result: number): number {
  if (result < 0) throw new WindowsError(result);
  return result;
}

type Type = string | ReturnType<typeof koffi.pointer> | ReturnType<typeof koffi.out>;

/**
 * The function at this place of an object's table, counted from 0 in the order of its declaration, with those of the
 * interfaces on which it builds: the first three belong to every object. `types` are those of its values.
 */
export function method(place: number, ...types: Type[]) {
  const type = koffi.proto('__stdcall', 'int32', ['void *', ...types]);
  return (object: ComPointer, ...values: unknown[]): number => {
    const table = koffi.decode(object, 'void *');
    return check(koffi.call(koffi.decode(table, place * POINTER, 'void *'), type, object, ...values));
  };
}

/** For `types` above: where the function puts the object that it gives. Hand over `[null]`. */
export const AN_OBJECT = koffi.out(koffi.pointer('void *'));

const askFor = method(0, 'void *', AN_OBJECT);
/** The same object, with the functions of another interface. */
export function queryInterface(object: ComPointer, as: Buffer): ComPointer {
  const found: [ComPointer] = [null];
  askFor(object, as, found);
  return found[0];
}

const RELEASE = koffi.proto('__stdcall', 'uint32', ['void *']);
/** Gives objects back, each once. */
export function release(...objects: ComPointer[]) {
  for (const object of objects)
    if (object) koffi.call(koffi.decode(koffi.decode(object, 'void *'), 2 * POINTER, 'void *'), RELEASE, object);
}
