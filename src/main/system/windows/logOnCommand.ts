import koffi from 'koffi';
import { registryText } from './registryText';

const advapi32 = koffi.load('advapi32.dll');
const readValue: (
  root: number,
  key: string,
  name: string,
  kinds: number,
  kind: null,
  content: Buffer,
  size: [number],
) => number = advapi32.func(
  'int __stdcall RegGetValueW(intptr_t root, str16 key, str16 name, uint32 kinds, void *kind, void *content, _Inout_ uint32 *size)',
);
const writeValue: (root: number, key: string, name: string, kind: number, content: Buffer, size: number) => number =
  advapi32.func(
    'int __stdcall RegSetKeyValueW(intptr_t root, str16 key, str16 name, uint32 kind, void *content, uint32 size)',
  );
const deleteValue: (root: number, key: string, name: string) => number = advapi32.func(
  'int __stdcall RegDeleteKeyValueW(intptr_t root, str16 key, str16 name)',
);

const HKEY_CURRENT_USER = 0x80000001 | 0;
const EXPLORER = 'Software\\Microsoft\\Windows\\CurrentVersion';
const COMMANDS = `${EXPLORER}\\Run`;
/** What the user has switched off in the task manager or the settings of Windows. */
const APPROVED = `${EXPLORER}\\Explorer\\StartupApproved\\Run`;
const TEXT = 1;
const ANY_TEXT = 2;
const ANY_BYTES = 8;
const ERROR_FILE_NOT_FOUND = 2;
const LONGEST = 4096;

function read(key: string, name: string, kinds: number) {
  const content = Buffer.alloc(LONGEST);
  const size: [number] = [LONGEST];
  return readValue(HKEY_CURRENT_USER, key, name, kinds, null, content, size) ? undefined : content.subarray(0, size[0]);
}

/**
 * What Windows runs when the user logs on, under this name; nothing removes it. One that the user has switched off is
 * left alone, unless he `wants` it again, and one that Windows runs for all users needs no other.
 */
export function setLogOnCommand(name: string, wanted: string | undefined, wants = false) {
  const isForAll = registryText('machine', COMMANDS, name).text === wanted;
  const command = isForAll ? undefined : wanted;
  const present = read(COMMANDS, name, ANY_TEXT)?.toString('utf16le').split('\0')[0];
  // Odd: switched off.
  const isOff = ((read(APPROVED, name, ANY_BYTES)?.[0] ?? 0) & 1) === 1;
  if (command !== undefined && isOff) {
    if (!wants) return;
    deleteValue(HKEY_CURRENT_USER, APPROVED, name);
  }
  if (present === command) return;
  const text = Buffer.from(`${command}\0`, 'utf16le');
  const error =
    command === undefined
      ? deleteValue(HKEY_CURRENT_USER, COMMANDS, name)
      : writeValue(HKEY_CURRENT_USER, COMMANDS, name, TEXT, text, text.length);
  if (error && error !== ERROR_FILE_NOT_FOUND) throw new Error(`Windows : erreur ${error}`);
}
