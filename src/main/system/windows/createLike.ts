import { toNamespacedPath } from 'node:path';
import { promisify } from 'node:util';
import koffi from 'koffi';

const kernel32 = koffi.load('kernel32.dll');
const advapi32 = koffi.load('advapi32.dll');

/** A server may keep any of these calls waiting. */
const offThread =
  <Answer>(call: ReturnType<typeof kernel32.func>) =>
  async (...values: unknown[]): Promise<Answer> => {
    try {
      return await promisify(call.async)(...values);
    } finally {
      // Named here, they outlast the call: koffi does not hold on to buffers.
      values.length = 0;
    }
  };

const getFileAttributes = offThread<boolean>(
  kernel32.func('bool __stdcall GetFileAttributesExW(str16 path, int32 level, void *facts)'),
);
const SecurityAttributes = koffi.struct({ length: 'uint32', descriptor: 'void *', inherit: 'int32' });
/** Path, access, sharing, security, how, attributes, template. */
const createFile = offThread<number>(
  kernel32.func('__stdcall', 'CreateFileW', 'intptr_t', [
    'str16',
    'uint32',
    'uint32',
    koffi.pointer(SecurityAttributes),
    'uint32',
    'uint32',
    'intptr_t',
  ]),
);
const setFileTime = offThread(
  kernel32.func('bool __stdcall SetFileTime(intptr_t file, void *created, void *, void *)'),
);
const closeHandle = offThread(kernel32.func('bool __stdcall CloseHandle(intptr_t file)'));
const getFileSecurity = offThread<boolean>(
  advapi32.func(
    'bool __stdcall GetFileSecurityW(str16 path, uint32 parts, void *descriptor, uint32 size, _Out_ uint32 *needed)',
  ),
);
const setFileSecurity = offThread(
  advapi32.func('bool __stdcall SetFileSecurityW(str16 path, uint32 parts, void *descriptor)'),
);

const GENERIC_WRITE = 0x40000000;
const SHARE_ALL = 7;
const CREATE_NEW = 1;
const ACCESS_LIST = 4;
const LONGEST_DESCRIPTOR = 1 << 16;
/** Without this flag a file that is given an access list no longer follows later changes of its folder's. */
const KEEP_INHERITING = 0x100;
const ENCRYPTED = 0x4000;
/** Hidden, of the system, to be archived, left out of the index: the others are not for whoever creates a file. */
const KEPT_ATTRIBUTES = 0x2 | 0x4 | 0x20 | 0x2000 | ENCRYPTED;

/**
 * Creates an empty file which from its first moment has the access rights, the encryption, the attributes and the creation
 * date of another one. False where Windows can't; it fails where only the encryption is refused.
 */
export async function createLike(other: string, path: string): Promise<boolean> {
  const [from, to] = [toNamespacedPath(other), toNamespacedPath(path)];
  const { attributes, created } = await factsOf(from);
  const descriptor = Buffer.alloc(LONGEST_DESCRIPTOR);
  if (!(await getFileSecurity(from, ACCESS_LIST, descriptor, descriptor.length, [0]))) return false;
  descriptor.writeUInt16LE(descriptor.readUInt16LE(2) | KEEP_INHERITING, 2);

  const security = { length: koffi.sizeof(SecurityAttributes), descriptor, inherit: 0 };
  const kept = attributes & KEPT_ATTRIBUTES;
  const file = await createFile(to, GENERIC_WRITE, SHARE_ALL, security, CREATE_NEW, kept, 0);
  if (file === -1) return false;
  await setFileTime(file, created, null, null);
  await closeHandle(file);
  // A file that was moved here has the rights of its former folder, and Windows has mixed in those of this one.
  await setFileSecurity(to, ACCESS_LIST, descriptor);

  if (attributes & ENCRYPTED && !((await factsOf(to)).attributes & ENCRYPTED)) {
    throw Object.assign(new Error('Windows does not encrypt the new file'), { code: 'EPERM' });
  }
  return true;
}

async function factsOf(path: string) {
  // Attributes, three dates and the size. Of a missing file all is zero.
  const facts = Buffer.alloc(36);
  await getFileAttributes(path, 0, facts);
  return { attributes: facts.readUInt32LE(0), created: facts.subarray(4, 12) };
}
