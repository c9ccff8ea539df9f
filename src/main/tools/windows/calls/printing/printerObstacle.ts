import koffi from 'koffi';
import { NUMBER, registryValue } from '../../../../system/windows/registryValue';

const isWow64Process2: (process: number, machine: [number], native: [number]) => boolean = koffi
  .load('kernel32.dll')
  .func('bool __stdcall IsWow64Process2(intptr_t process, _Out_ uint16 *machine, _Out_ uint16 *native)');

const THIS_PROCESS = -1;
const ARM64 = 0xaa64;
const PROTECTED_PRINTING = 'SOFTWARE\\Policies\\Microsoft\\Windows NT\\Printers\\WPP';

/** Why this Windows takes no port but its own, as `imprimante-changer` would end: 4 on ARM, 5 while it protects its printing. */
export function printerObstacle(): number | undefined {
  const [machine, native]: [[number], [number]] = [[0], [0]];
  if (isWow64Process2(THIS_PROCESS, machine, native) && native[0] === ARM64) return 4;
  // The first is set by a rule of the company, the second by the user.
  const isOn = ['WindowsProtectedPrintGroupPolicyState', 'WindowsProtectedPrintMode'].some(name => {
    const { error, content } = registryValue('machine', PROTECTED_PRINTING, name, NUMBER);
    return !error && content.readUInt32LE() === 1;
  });
  return isOn ? 5 : undefined;
}
