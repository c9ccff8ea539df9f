import koffi from 'koffi';
import { type ComPointer, check, createObject, guid, method, release, startCom } from './com';
import { library, type WindowsCall } from './library';
import { WindowsError } from './windowsError';

/** What members take and give. One that is `undefined` is not given; the last one may be a record of named ones. */
export type Value = string | number | boolean | undefined | Automation | readonly Value[];
export type Named = Readonly<Record<string, string | number | boolean | undefined | readonly Value[]>>;

/** An object whose members are called by their names, such as Word, or a scanner. */
export interface Automation {
  /** Calls a method, or reads a property. */
  get<Type extends Value = Automation>(member: string, ...values: (Value | Named)[]): Type;
  put(property: string, value: Value): void;
  /** Gives it back before the others, for the sake of its memory. */
  free(): void;
}

/** A new object of the program, `Word.Application` for example. */
export type Create = (program: string) => Automation;

const held = new Set<ComObject>();

/** All objects that `use` has got are given back at its end. */
export async function automate<Result>(use: (create: Create) => Result): Promise<Awaited<Result>> {
  try {
    return await use(create);
  } finally {
    for (const object of [...held].reverse()) object.free();
  }
}

const DISPATCH = guid('00020400-0000-0000-C000-000000000046');
const findProgram: WindowsCall = library('ole32.dll').func(
  'int32 __stdcall CLSIDFromProgID(str16 program, void *kind)',
);

function create(program: string): Automation {
  startCom();
  const kind = Buffer.alloc(16);
  check(findProgram(program, kind));
  return new ComObject(createObject(kind, DISPATCH));
}

const idsOfNames = method(5, 'void *', koffi.pointer('str16'), 'uint32', 'uint32', 'void *');
const GIVEN = koffi.struct({ values: 'void *', names: 'void *', count: 'uint32', named: 'uint32' });
const invoke = method(6, 'int32', 'void *', 'uint32', 'uint16', koffi.pointer(GIVEN), 'void *', 'void *', 'void *');
const newText: (text: string) => number | bigint = library('oleaut32.dll').func(
  'uintptr_t __stdcall SysAllocString(str16)',
);
const freeText: (text: unknown) => void = library('oleaut32.dll').func('void __stdcall SysFreeString(void *)');
const clear: (variant: Buffer) => number = library('oleaut32.dll').func('int32 __stdcall VariantClear(void *)');
const createArray: (...given: unknown[]) => unknown = library('oleaut32.dll').func(
  'void * __stdcall SafeArrayCreateVector(uint16 kind, int32 first, uint32 count)',
);
const putElement: WindowsCall = library('oleaut32.dll').func(
  'int32 __stdcall SafeArrayPutElement(void *array, int32 *index, void *value)',
);
const sleep: (ms: number) => void = library('kernel32.dll').func('void __stdcall Sleep(uint32 ms)');

const NO_ID = Buffer.alloc(16);
/** English: Excel has its members in this language everywhere, in others only where these are installed. */
const LANGUAGE = 0x409;
const [METHOD_OR_VALUE, PUT] = [3, 4];
const NEW_VALUE = Int32Array.of(-3);
const EXCEPTION = { size: 64, texts: [8, 16, 24], sentence: 16, code: 56 };
const EXCEPTION_OCCURRED = 0x80020009;
/** Office has a dialog open, or is not done with its start: the same call works a moment later. */
const BUSY = [0x80010001, 0x8001010a];
const [PAUSE_MS, LONGEST_WAIT_MS] = [200, 60_000];

class ComObject implements Automation {
  readonly pointer: ComPointer;

  constructor(pointer: ComPointer) {
    this.pointer = pointer;
    held.add(this);
  }

  get<Type extends Value>(member: string, ...values: (Value | Named)[]): Type {
    return this.#invoke(member, METHOD_OR_VALUE, values) as Type;
  }

  put(property: string, value: Value) {
    this.#invoke(property, PUT, [value]);
  }

  free() {
    if (held.delete(this)) release(this.pointer);
  }

  #invoke(member: string, kind: number, values: (Value | Named)[]): Value {
    const last = values.at(-1);
    const named = isNamed(last) ? Object.entries(last).filter(([, value]) => value !== undefined) : [];
    const names = [member, ...named.map(([name]) => name)];
    const [id = 0, ...ids] = this.#idsOf(names);
    const inTurn = (isNamed(last) ? values.slice(0, -1) : values) as Value[];
    // From the last to the first, behind those with names.
    const given = [...named.map(([, value]) => value), ...inTurn.reverse()].map(toVariant);
    const parameters = {
      values: Buffer.concat(given),
      names: kind === PUT ? NEW_VALUE : Int32Array.from(ids),
      count: given.length,
      named: kind === PUT ? 1 : ids.length,
    };
    const result = Buffer.alloc(VARIANT);
    try {
      patiently(() => {
        const exception = Buffer.alloc(EXCEPTION.size);
        try {
          invoke(this.pointer, id, NO_ID, LANGUAGE, kind, parameters, result, exception, null);
        } catch (error) {
          throw codeOf(error) === EXCEPTION_OCCURRED ? errorOf(exception) : error;
        }
      });
    } finally {
      for (const variant of given) if (variant.readUInt16LE() !== OBJECT) clear(variant);
    }
    return fromVariant(result);
  }

  #idsOf(names: string[]) {
    const ids = new Int32Array(names.length);
    patiently(() => idsOfNames(this.pointer, NO_ID, names, names.length, LANGUAGE, ids));
    return ids;
  }
}

const codeOf = (error: unknown): number => (error instanceof WindowsError ? error.code : 0);

function patiently(call: () => void) {
  for (let waited = 0; ; waited += PAUSE_MS) {
    try {
      return call();
    } catch (error) {
      if (!BUSY.includes(codeOf(error)) || waited >= LONGEST_WAIT_MS) throw error;
      sleep(PAUSE_MS);
    }
  }
}

/** What the program itself says of its failure. */
function errorOf(exception: Buffer) {
  const sentence = textAt(exception, EXCEPTION.sentence);
  for (const at of EXCEPTION.texts) freeText(koffi.decode(exception, at, 'void *'));
  return new WindowsError(exception.readInt32LE(EXCEPTION.code) || exception.readUInt16LE(), sentence.trim());
}

const isNamed = (value: Value | Named): value is Named =>
  typeof value === 'object' && !Array.isArray(value) && !(value instanceof ComObject);

/** In bytes: the kind of a value stands at its beginning, the value at `AT`. */
const VARIANT = 24;
const AT = 8;
const [INTEGER, DOUBLE, TEXT, OBJECT, ERROR, BOOLEAN, ANY, ARRAY] = [3, 5, 8, 9, 10, 11, 12, 0x2000];
const NOT_GIVEN = 0x80020004;

function toVariant(value: Value): Buffer {
  const variant = Buffer.alloc(VARIANT);
  const write = (kind: number) => variant.writeUInt16LE(kind);
  if (typeof value === 'string') {
    write(TEXT);
    variant.writeBigUInt64LE(BigInt(newText(value)), AT);
  } else if (typeof value === 'boolean') {
    write(BOOLEAN);
    variant.writeInt16LE(value ? -1 : 0, AT);
  } else if (typeof value === 'number') {
    const isWhole = Number.isInteger(value) && Math.abs(value) < 2 ** 31;
    write(isWhole ? INTEGER : DOUBLE);
    if (isWhole) variant.writeInt32LE(value, AT);
    else variant.writeDoubleLE(value, AT);
  } else if (value instanceof ComObject) {
    write(OBJECT);
    variant.writeBigUInt64LE(koffi.address(value.pointer), AT);
  } else if (Array.isArray(value)) {
    const array = createArray(ANY, 0, value.length);
    for (const [index, item] of value.entries()) {
      const element = toVariant(item);
      // It gets a copy.
      putElement(array, [index], element);
      if (element.readUInt16LE() !== OBJECT) clear(element);
    }
    write(ARRAY | ANY);
    variant.writeBigUInt64LE(koffi.address(array), AT);
  } else {
    write(ERROR);
    variant.writeUInt32LE(NOT_GIVEN, AT);
  }
  return variant;
}

const NUMBERS: Readonly<Record<number, (variant: Buffer) => number>> = {
  2: variant => variant.readInt16LE(AT),
  [INTEGER]: variant => variant.readInt32LE(AT),
  4: variant => variant.readFloatLE(AT),
  [DOUBLE]: variant => variant.readDoubleLE(AT),
  17: variant => variant.readUInt8(AT),
  18: variant => variant.readUInt16LE(AT),
  19: variant => variant.readUInt32LE(AT),
};

/** Takes it over. Of what has no place here, such as a date or a list, nothing is left. */
function fromVariant(variant: Buffer): Value {
  const kind = variant.readUInt16LE();
  const pointer = kind === OBJECT && koffi.decode(variant, AT, 'void *');
  if (pointer) return new ComObject(pointer);
  const value =
    kind === TEXT ? textAt(variant, AT) : kind === BOOLEAN ? variant.readInt16LE(AT) !== 0 : NUMBERS[kind]?.(variant);
  clear(variant);
  return value;
}

const textAt = (memory: Buffer, at: number): string =>
  memory.readBigUInt64LE(at) ? koffi.decode(memory, at, 'str16') : '';
