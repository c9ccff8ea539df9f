/**
 * The values of a D-Bus message, written as its signature says: `s` and `o` texts, `u` and `i` numbers, `b` a flag, `ay` bytes,
 * `a…` a list, `(…)` and `{…}` a list with a type for each place, `v` a pair of signature and value.
 * Each type starts at a multiple of its own size, counted from the start of the message.
 */
export function writeValues(signature: string, values: readonly unknown[]): Buffer {
  const bytes: number[] = [];
  const align = (size: number) => {
    while (bytes.length % size) bytes.push(0);
  };
  const numberAt = (at: number, value: number) => {
    for (let byte = 0; byte < 4; byte++) bytes[at + byte] = (value >>> (8 * byte)) & 255;
  };
  const number = (value: number) => {
    align(4);
    numberAt(bytes.length, value);
  };

  const write = (type: string, value: unknown) => {
    const inner = type.slice(1);
    switch (type[0]) {
      case 'y':
        return void bytes.push(Number(value));
      case 'b':
      case 'u':
      case 'i':
        return number(Number(value));
      case 's':
      case 'o': {
        const text = Buffer.from(String(value));
        number(text.length);
        // A long one has more bytes than a call can have arguments.
        for (const byte of text) bytes.push(byte);
        return void bytes.push(0);
      }
      case 'g': {
        const text = Buffer.from(String(value));
        return void bytes.push(text.length, ...text, 0);
      }
      case 'v': {
        const [innerType, innerValue] = value as [string, unknown];
        write('g', innerType);
        return write(innerType, innerValue);
      }
      case 'a': {
        number(0);
        const lengthAt = bytes.length - 4;
        align(alignment(inner));
        const start = bytes.length;
        for (const entry of value as Iterable<unknown>) write(inner, entry);
        return numberAt(lengthAt, bytes.length - start);
      }
      case '(':
      case '{':
        align(8);
        return writeAll(inner.slice(0, -1), value as unknown[]);
      default:
        throw unknownType(type);
    }
  };
  const writeAll = (signature: string, values: readonly unknown[]) => {
    for (const [index, type] of typesOf(signature).entries()) write(type, values[index]);
  };

  writeAll(signature, values);
  return Buffer.from(bytes);
}

/** What `writeValues` writes, whoever wrote it. Fails on what is cut short. */
export function readValues(signature: string, bytes: Buffer): unknown[] {
  let at = 0;
  const align = (size: number) => {
    at = Math.ceil(at / size) * size;
  };
  const number = () => {
    align(4);
    at += 4;
    return bytes.readUInt32LE(at - 4);
  };
  const text = (length: number) => {
    at += length + 1;
    if (at > bytes.length) throw new RangeError('D-Bus message cut short');
    return bytes.toString('utf8', at - length - 1, at - 1);
  };

  const read = (type: string): unknown => {
    const inner = type.slice(1);
    switch (type[0]) {
      case 'y':
        return bytes.readUInt8(at++);
      case 'b':
        return number() !== 0;
      case 'u':
        return number();
      case 'i':
        return number() | 0;
      case 's':
      case 'o':
        return text(number());
      case 'g':
        return text(bytes.readUInt8(at++));
      case 'v': {
        const innerType = String(read('g'));
        return [innerType, read(innerType)];
      }
      case 'a': {
        const length = number();
        align(alignment(inner));
        const end = at + length;
        const list: unknown[] = [];
        // Of an entry without values the list would never end.
        for (let start = -1; at < end && at > start; ) {
          start = at;
          list.push(read(inner));
        }
        return list;
      }
      case '(':
      case '{':
        align(8);
        return typesOf(inner.slice(0, -1)).map(read);
      default:
        throw unknownType(type);
    }
  };
  return typesOf(signature).map(read);
}

const alignment = (type: string) => (/^[({]/.test(type) ? 8 : /^[ygv]/.test(type) ? 1 : 4);
const unknownType = (type: string) => new Error(`D-Bus type « ${type} »`);

/** "sa{sv}u" is s, a{sv} and u. */
export function typesOf(signature: string): string[] {
  const types: string[] = [];
  let start = 0;
  let depth = 0;
  for (const [index, sign] of [...signature].entries()) {
    if ('({'.includes(sign)) depth++;
    if (')}'.includes(sign)) depth--;
    if (depth > 0 || sign === 'a') continue;
    types.push(signature.slice(start, index + 1));
    start = index + 1;
  }
  return types;
}
