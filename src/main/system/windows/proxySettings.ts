import { promisify } from 'node:util';
import koffi from 'koffi';

const winhttp = koffi.load('winhttp.dll');
koffi.struct('UserProxy', { findsScript: 'int32', script: 'void *', servers: 'void *', exceptions: 'void *' });
const readSettings = winhttp.func('bool __stdcall WinHttpGetIEProxyConfigForCurrentUser(_Out_ UserProxy *settings)');
const findScript = winhttp.func('bool __stdcall WinHttpDetectAutoProxyConfigUrl(uint32 ways, _Out_ void **address)');
const free = koffi.load('kernel32.dll').func('void * __stdcall GlobalFree(void *memory)');

/** By DHCP and by DNS. */
const ALL_WAYS = 3;

/** What the user's Internet options say, which browsers go by. */
export async function readProxyKind(): Promise<'none' | 'fixed' | 'script'> {
  const settings = { findsScript: 0, script: null, servers: null, exceptions: null };
  if (!readSettings(settings)) return 'none';
  const { findsScript: mayFind, script, servers, exceptions } = settings;
  for (const text of [script, servers, exceptions]) free(text);
  // Browsers take them in this order, too.
  if ((mayFind && (await isScriptFound())) || script) return 'script';
  return servers ? 'fixed' : 'none';
}

/** On by default, while few networks have one: looking for it can take seconds. */
async function isScriptFound() {
  const address = [null];
  const isFound = await promisify(findScript.async)(ALL_WAYS, address);
  free(address[0]);
  return isFound;
}
