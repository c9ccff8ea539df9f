import koffi from 'koffi';
import { t } from '../../i18n';

const readValue: (
  root: number,
  key: string,
  name: null,
  kinds: number,
  kind: null,
  text: Buffer,
  size: [number],
) => number = koffi
  .load('advapi32.dll')
  .func(
    'int __stdcall RegGetValueW(intptr_t root, str16 key, str16 name, uint32 kinds, void *kind, void *text, _Inout_ uint32 *size)',
  );

const HKEY_LOCAL_MACHINE = 0x80000002 | 0;
const TEXT = 2;
const ERROR_FILE_NOT_FOUND = 2;
const LONGEST = 4096;

/** The default value of a key below the classes of the machine; nothing when it is not there. */
export function readMachineClass(key: string): string | undefined {
  const text = Buffer.alloc(LONGEST);
  const size: [number] = [LONGEST];
  const error = readValue(HKEY_LOCAL_MACHINE, `SOFTWARE\\Classes\\${key}`, null, TEXT, null, text, size);
  if (error === ERROR_FILE_NOT_FOUND) return undefined;
  if (error)
    throw new Error(t('Windows n’a pas laissé lire sa configuration de la recherche (erreur {error}).', { error }));
  const [written = ''] = text.toString('utf16le', 0, size[0]).split('\0');
  return written || undefined;
}
