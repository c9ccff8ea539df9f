import koffi from 'koffi';

const readValue: (
  root: number,
  key: string,
  name: string | null,
  kinds: number,
  kind: null,
  content: Buffer,
  size: [number],
) => number = koffi
  .load('advapi32.dll')
  .func(
    'int __stdcall RegGetValueW(intptr_t root, str16 key, str16 name, uint32 kinds, void *kind, void *content, _Inout_ uint32 *size)',
  );

const ROOTS = { classes: 0x80000000 | 0, user: 0x80000001 | 0, machine: 0x80000002 | 0 };
export type Root = keyof typeof ROOTS;
/** Of a value. */
export const [TEXT, BYTES, NUMBER] = [2, 8, 16];
const LONGEST = 4096;

/** A value of the registry, by default that of the key itself. `error` says why there is none: 2 when it is not there. */
export function registryValue(root: Root, key: string, name: string | null, kind: number) {
  const content = Buffer.alloc(LONGEST);
  const size: [number] = [LONGEST];
  const error = readValue(ROOTS[root], key, name, kind, null, content, size);
  return { error, content: content.subarray(0, error ? 0 : size[0]) };
}
