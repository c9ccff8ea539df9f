import { promisify } from 'node:util';
import koffi from 'koffi';
import { proxyAmong } from '../../net/windowsProxy';

const winhttp = koffi.load('winhttp.dll');
koffi.struct('UserProxy', { findsScript: 'int32', script: 'void *', servers: 'void *', exceptions: 'void *' });
koffi.struct('ScriptSearch', {
  by: 'uint32',
  ways: 'uint32',
  script: 'str16',
  reserved: 'void *',
  reservedNumber: 'uint32',
  logsOn: 'int32',
});
koffi.struct('ProxyFound', { access: 'uint32', servers: 'void *', exceptions: 'void *' });
const readSettings = winhttp.func('bool __stdcall WinHttpGetIEProxyConfigForCurrentUser(_Out_ UserProxy *settings)');
const findScript = winhttp.func('bool __stdcall WinHttpDetectAutoProxyConfigUrl(uint32 ways, _Out_ void **address)');
const open = winhttp.func('void * __stdcall WinHttpOpen(str16 agent, uint32 access, str16, str16, uint32 flags)');
const close = winhttp.func('bool __stdcall WinHttpCloseHandle(void *session)');
const askScript = winhttp.func(
  'bool __stdcall WinHttpGetProxyForUrl(void *session, str16 address, ScriptSearch *search, _Out_ ProxyFound *found)',
);
const free = koffi.load('kernel32.dll').func('void * __stdcall GlobalFree(void *memory)');

/** By DHCP and by DNS. */
const ALL_WAYS = 3;
const BY_SEARCH = 1;
const BY_ADDRESS = 2;
const NO_PROXY = 1;

/** What the user's Internet options say, which browsers go by. */
export async function readProxyKind(): Promise<'none' | 'fixed' | 'script'> {
  const { mayFind, script, servers } = userSettings();
  // Browsers take them in this order, too.
  if ((mayFind && (await isScriptFound())) || script) return 'script';
  return servers ? 'fixed' : 'none';
}

/** The proxy through which this user reaches an address; empty where there is none. Windows itself runs the script of a network. */
export async function proxyOfUser(address: string): Promise<string> {
  const { mayFind, script, servers, exceptions } = userSettings();
  const answer =
    (mayFind && (await proxyOfScript(address, { by: BY_SEARCH, ways: ALL_WAYS }))) ||
    (script && (await proxyOfScript(address, { by: BY_ADDRESS, script })));
  return answer ? proxyAmong(answer.servers, answer.exceptions, address) : proxyAmong(servers, exceptions, address);
}

function userSettings() {
  const settings = { findsScript: 0, script: null, servers: null, exceptions: null };
  const isRead = readSettings(settings);
  return {
    mayFind: isRead && settings.findsScript !== 0,
    script: taken(settings.script),
    servers: taken(settings.servers),
    exceptions: taken(settings.exceptions),
  };
}

/** Undefined where no script answers. */
async function proxyOfScript(address: string, search: { by: number; ways?: number; script?: string }) {
  const session = open('Ostrel PDF', NO_PROXY, null, null, 0);
  const found = { access: 0, servers: null, exceptions: null };
  const whole = { ways: 0, script: null, reserved: null, reservedNumber: 0, logsOn: 1, ...search };
  const isFound = await promisify(askScript.async)(session, address, whole, found);
  close(session);
  const answer = { servers: taken(found.servers), exceptions: taken(found.exceptions) };
  return isFound ? answer : undefined;
}

/** The text that Windows has left in memory for us. */
function taken(text: unknown): string {
  if (!text) return '';
  const read = koffi.decode(text, 'char16_t', -1);
  free(text);
  return read;
}

/** On by default, while few networks have one: looking for it can take seconds. */
async function isScriptFound() {
  const address = [null];
  const isFound = await promisify(findScript.async)(ALL_WAYS, address);
  free(address[0]);
  return isFound;
}
