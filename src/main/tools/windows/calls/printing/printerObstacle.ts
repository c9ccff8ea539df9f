import koffi from 'koffi';

const isWow64Process2: (process: number, machine: [number], native: [number]) => boolean = koffi
  .load('kernel32.dll')
  .func('bool __stdcall IsWow64Process2(intptr_t process, _Out_ uint16 *machine, _Out_ uint16 *native)');
const readNumber: (
  root: number,
  key: string,
  name: string,
  kinds: number,
  kind: null,
  value: Buffer,
  size: [number],
) => number = koffi
  .load('advapi32.dll')
  .func(
    'int __stdcall RegGetValueW(intptr_t root, str16 key, str16 name, uint32 kinds, void *kind, void *value, _Inout_ uint32 *size)',
  );

const THIS_PROCESS = -1;
const ARM64 = 0xaa64;
const HKEY_LOCAL_MACHINE = 0x80000002 | 0;
const PROTECTED_PRINTING = 'SOFTWARE\\Policies\\Microsoft\\Windows NT\\Printers\\WPP';
const NUMBER = 0x10;

/** Why this Windows takes no port but its own, as `imprimante-changer` would end: 4 on ARM, 5 while it protects its printing. */
export function printerObstacle(): number | undefined {
  const [machine, native]: [[number], [number]] = [[0], [0]];
  if (isWow64Process2(THIS_PROCESS, machine, native) && native[0] === ARM64) return 4;
  // The first is set by a rule of the company, the second by the user.
  const isOn = ['WindowsProtectedPrintGroupPolicyState', 'WindowsProtectedPrintMode'].some(name => {
    const value = Buffer.alloc(4);
    const error = readNumber(HKEY_LOCAL_MACHINE, PROTECTED_PRINTING, name, NUMBER, null, value, [4]);
    return !error && value.readUInt32LE() === 1;
  });
  return isOn ? 5 : undefined;
}
