import koffi from 'koffi';
import { library, type WindowsCall } from './library';

type Pointer = unknown;

const wldap32 = library('wldap32.dll');
const open: (server: string, port: number) => Pointer = wldap32.func('void *ldap_initW(str16 server, uint32 port)');
const openEncrypted: (server: string, port: number, encrypted: number) => Pointer = wldap32.func(
  'void *ldap_sslinitW(str16 server, uint32 port, int encrypted)',
);
const setOption: (directory: Pointer, option: number, value: Int32Array | null) => number = wldap32.func(
  'uint32 ldap_set_optionW(void *directory, int option, void *value)',
);
const connect: (directory: Pointer, limit: Int32Array) => number = wldap32.func(
  'uint32 ldap_connect(void *directory, void *limit)',
);
const bind: (directory: Pointer, name: null, identity: null, how: number) => number = wldap32.func(
  'uint32 ldap_bind_sW(void *directory, str16 name, void *identity, uint32 how)',
);
const search: WindowsCall = wldap32.func(
  'uint32 ldap_search_ext_sW(void *directory, str16 base, uint32 scope, str16 filter, str16 *wanted, uint32 namesOnly, void *serverControls, void *clientControls, void *limit, uint32 most, _Out_ void **found)',
);
const firstEntry: (directory: Pointer, found: Pointer) => Pointer = wldap32.func(
  'void *ldap_first_entry(void *directory, void *found)',
);
const nextEntry: (directory: Pointer, entry: Pointer) => Pointer = wldap32.func(
  'void *ldap_next_entry(void *directory, void *entry)',
);
const readValues: (directory: Pointer, entry: Pointer, name: string) => Pointer = wldap32.func(
  'void *ldap_get_values_lenW(void *directory, void *entry, str16 name)',
);
const textOf: (code: number) => string = wldap32.func('str16 ldap_err2stringW(uint32 code)');

const REFERRALS = 0x08;
const VERSION = 0x11;
const SIMPLE = 0x80;
const NEGOTIATE = 0x486;
const ENTRY = 0;
const SUBTREE = 2;
/** In s and µs. */
const CONNECT_LIMIT = Int32Array.of(15, 0);
const SEARCH_LIMIT = Int32Array.of(25, 0);

const POINTER = koffi.sizeof('void *');

const REFUSED = 49;
const SERVER_DOWN = 81;
const NO_RIGHTS = 'Logon failure.';
const UNKNOWN_BASE = 'There is no such object on the server.';
/** As Windows says it in English: by these the core knows the reason, whatever Windows this is. */
const REASONS = new Map([
  // Active Directory says this to those who have not logged on.
  [1, NO_RIGHTS],
  [4, 'The size limit for this request was exceeded.'],
  [8, NO_RIGHTS],
  // It names another server that may know the base: Active Directory does so for any that is not its own.
  [10, UNKNOWN_BASE],
  [11, 'The administrative limit for this request was exceeded.'],
  [32, UNKNOWN_BASE],
  [34, 'An invalid DN syntax has been specified.'],
  [48, NO_RIGHTS],
  [REFUSED, NO_RIGHTS],
  [50, NO_RIGHTS],
  [SERVER_DOWN, 'The server is not operational.'],
]);

function check(code: number) {
  if (code) throw new Error(REASONS.get(code) ?? `${textOf(code)} (LDAP ${code})`);
}

export interface Search {
  base: string;
  /** All below the base, and not only what is said of it. */
  isDeep: boolean;
  filter: string;
  /** Attributes to read. */
  wanted: string[];
  /** Fails when there are more. */
  most?: number;
}
/** The values of an attribute, as the directory has them: texts are in UTF-8. */
export type Entry = (attribute: string) => Buffer[];

/** One that is reached by LDAP. Its end is that of the process. */
export class Directory {
  readonly #handle: Pointer;

  constructor(host: string, isEncrypted: boolean) {
    const [, server = '', port = isEncrypted ? 636 : 389] = /^(.*?)(?::(\d+))?$/.exec(host) ?? [];
    this.#handle = isEncrypted ? openEncrypted(server, Number(port), 1) : open(server, Number(port));
    if (!this.#handle) check(SERVER_DOWN);
    check(setOption(this.#handle, VERSION, Int32Array.of(3)));
    // Windows would log on to whatever server an answer names.
    check(setOption(this.#handle, REFERRALS, null));
    if (connect(this.#handle, CONNECT_LIMIT)) check(SERVER_DOWN);
  }

  /** By the user's Windows session: no password leaves the computer. Answers whether the directory takes it. */
  logOn(): boolean {
    return bind(this.#handle, null, null, NEGOTIATE) === 0;
  }

  /** Asks as someone without a name. */
  stayUnknown() {
    check(bind(this.#handle, null, null, SIMPLE));
  }

  search({ base, isDeep, filter, wanted, most = 0 }: Search): Entry[] {
    const directory = this.#handle;
    const found: [Pointer] = [null];
    check(
      search(
        directory,
        base,
        isDeep ? SUBTREE : ENTRY,
        filter,
        [...wanted, null],
        0,
        null,
        null,
        SEARCH_LIMIT,
        most,
        found,
      ),
    );
    const entries: Entry[] = [];
    for (let entry = firstEntry(directory, found[0]); entry; entry = nextEntry(directory, entry)) {
      const here = entry;
      entries.push(attribute => valuesAt(readValues(directory, here, attribute)));
    }
    return entries;
  }
}

export const refusal = () => new Error(NO_RIGHTS);

/** A list that ends with an empty place. */
function valuesAt(list: Pointer): Buffer[] {
  const values: Buffer[] = [];
  for (let at = 0; list; at += POINTER) {
    const value = koffi.decode(list, at, 'void *');
    if (!value) break;
    const length = koffi.decode(value, 'uint32');
    const bytes = koffi.decode(value, POINTER, 'void *');
    values.push(length ? Buffer.from(koffi.decode(bytes, 'uint8', length)) : Buffer.alloc(0));
  }
  return values;
}
