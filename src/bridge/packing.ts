/**
 * Plain data as JSON text, with its byte arrays beside it. What JSON would lose stands as null in the text and is
 * named by its place in a list of its own, so no key or text of the data can be mistaken for a sign of ours.
 */
export interface Packed {
  text: string;
  /** The arrays themselves, not copies of them. */
  bytes: Uint8Array[];
}

type Key = string | number;
/** What JSON loses, and the keys that lead to it. */
type Hole = [what: string, ...path: Key[]];

const BYTES = 'bytes';
const LOST = new Map(
  [undefined, Number.NaN, Number.POSITIVE_INFINITY, Number.NEGATIVE_INFINITY].map(value => [String(value), value]),
);

/** Functions, symbols and big integers are no data: they arrive as undefined. */
export function pack(data: unknown): Packed {
  const holes: Hole[] = [];
  const bytes: Uint8Array[] = [];
  const path: Key[] = [];
  const around = new Set<object>();

  const hole = (what: string) => {
    holes.push([what, ...path]);
    return null;
  };
  const within = (key: Key, value: unknown) => {
    path.push(key);
    const plain = plainOf(value);
    path.pop();
    return plain;
  };
  const plainOf = (value: unknown): unknown => {
    if (value === null || typeof value === 'string' || typeof value === 'boolean') return value;
    if (typeof value === 'number') return Number.isFinite(value) ? value : hole(String(value));
    if (typeof value !== 'object') return hole('undefined');
    const array = bytesOf(value);
    if (array) {
      bytes.push(array);
      return hole(BYTES);
    }
    if (around.has(value)) throw new Error(`${path.join('.')} contains itself`);
    around.add(value);
    const plain = Array.isArray(value)
      ? Array.from(value, (item, index) => within(index, item))
      : // This makes "__proto__" a key like any other.
        Object.fromEntries(Object.entries(value).map(([key, item]) => [key, within(key, item)]));
    around.delete(value);
    return plain;
  };

  return { text: JSON.stringify([plainOf(data), holes]), bytes };
}

function bytesOf(value: object): Uint8Array | null {
  if (value instanceof ArrayBuffer) return new Uint8Array(value);
  return ArrayBuffer.isView(value) ? new Uint8Array(value.buffer, value.byteOffset, value.byteLength) : null;
}

export function unpack({ text, bytes }: Packed): unknown {
  const [data, holes] = JSON.parse(text) as [unknown, Hole[]];
  const whole = { data };
  let taken = 0;
  for (const [what, ...path] of holes) {
    let holder: unknown = whole;
    let key: Key = 'data';
    for (const next of path) {
      holder = own(holder, key)[key];
      key = next;
    }
    own(holder, key)[key] = what === BYTES ? bytes[taken++] : LOST.get(what);
  }
  return whole.data;
}

/** The text may come from a page gone wrong: its paths must not lead to a prototype. */
function own(holder: unknown, key: Key) {
  if (typeof holder !== 'object' || !holder || !Object.hasOwn(holder, key)) throw new Error(`no place for ${key}`);
  return holder as Record<Key, unknown>;
}
