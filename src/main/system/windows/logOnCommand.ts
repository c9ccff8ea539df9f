import koffi from 'koffi';
import { registryText } from './registryText';
import { BYTES, registryValue } from './registryValue';

const advapi32 = koffi.load('advapi32.dll');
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
const REG_SZ = 1;
const ERROR_FILE_NOT_FOUND = 2;

/**
 * What Windows runs when the user logs on, under this name; nothing removes it. One that the user has switched off is
 * left alone, unless he `wants` it again, and one that Windows runs for all users needs no other.
 */
export function setLogOnCommand(name: string, wanted: string | undefined, wants = false) {
  const isForAll = registryText('machine', COMMANDS, name).text === wanted;
  const command = isForAll ? undefined : wanted;
  const { error: isAbsent, text: former } = registryText('user', COMMANDS, name);
  const present = isAbsent ? undefined : former;
  // Odd: switched off.
  const isOff = ((registryValue('user', APPROVED, name, BYTES).content[0] ?? 0) & 1) === 1;
  if (command !== undefined && isOff) {
    if (!wants) return;
    deleteValue(HKEY_CURRENT_USER, APPROVED, name);
  }
  if (present === command) return;
  const text = Buffer.from(`${command}\0`, 'utf16le');
  const error =
    command === undefined
      ? deleteValue(HKEY_CURRENT_USER, COMMANDS, name)
      : writeValue(HKEY_CURRENT_USER, COMMANDS, name, REG_SZ, text, text.length);
  if (error && error !== ERROR_FILE_NOT_FOUND) throw new Error(`Windows : erreur ${error}`);
}
