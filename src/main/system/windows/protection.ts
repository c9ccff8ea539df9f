import { promisify } from 'node:util';
import koffi from 'koffi';

const crypt32 = koffi.load('crypt32.dll');
const freeMemory: (memory: unknown) => void = koffi
  .load('kernel32.dll')
  .func('void *__stdcall LocalFree(void *memory)');

const BLOB = koffi.struct({ size: 'uint32', bytes: 'uint8 *' });

const dataFunction = (name: string) =>
  crypt32.func('__stdcall', name, 'bool', [
    koffi.pointer(BLOB),
    'void *', // description
    'void *', // entropy
    'void *', // reserved
    'void *', // prompt
    'uint32',
    koffi.out(koffi.pointer(BLOB)),
  ]);

/** Windows asks the user nothing. */
const CRYPTPROTECT_UI_FORBIDDEN = 1;

/** Windows encrypts with a key of the user's account, which it keeps itself. */
export const protectForUser = convert('CryptProtectData');
export const unprotectForUser = convert('CryptUnprotectData');

function convert(name: string) {
  // Beside the core: Windows may ask a server for the key.
  const call = promisify(dataFunction(name).async);
  return async (bytes: Buffer): Promise<Buffer> => {
    const result: [{ size?: number; bytes?: unknown }] = [{}];
    // Copied by the call, which a buffer might not outlast. Windows takes no pointer to nothing.
    const given = { size: bytes.length, bytes: [...bytes, 0] };
    const isDone = await call(given, null, null, null, null, CRYPTPROTECT_UI_FORBIDDEN, result);
    if (!isDone) throw new Error(`${name} has failed`);
    const [{ size = 0, bytes: found }] = result;
    const converted = Buffer.from(new Uint8Array(koffi.view(found, size)));
    freeMemory(found);
    return converted;
  };
}
