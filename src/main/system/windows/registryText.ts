import koffi from 'koffi';

const readValue: (
  root: number,
  key: string,
  name: string | null,
  kinds: number,
  kind: null,
  text: Buffer,
  size: [number],
) => number = koffi
  .load('advapi32.dll')
  .func(
    'int __stdcall RegGetValueW(intptr_t root, str16 key, str16 name, uint32 kinds, void *kind, void *text, _Inout_ uint32 *size)',
  );

const ROOTS = { classes: 0x80000000 | 0, user: 0x80000001 | 0, machine: 0x80000002 | 0 };
const TEXT = 2;
const LONGEST = 4096;

/** A text of the registry, by default the one of the key itself. `error` says why there is none: 2 when it is not there. */
export function registryText(root: keyof typeof ROOTS, key: string, name: string | null = null) {
  const content = Buffer.alloc(LONGEST);
  const size: [number] = [LONGEST];
  const error = readValue(ROOTS[root], key, name, TEXT, null, content, size);
  const [text = ''] = error ? [] : content.toString('utf16le', 0, size[0]).split('\0');
  return { error, text };
}
