import { toNamespacedPath } from 'node:path';
import { promisify } from 'node:util';
import koffi from 'koffi';

const kernel32 = koffi.load('kernel32.dll');
const advapi32 = koffi.load('advapi32.dll');

const SecurityAttributes = koffi.struct({ length: 'uint32', descriptor: 'void *', inherit: 'int32' });
const getFileAttributes = kernel32.func('bool __stdcall GetFileAttributesExW(str16 path, int32 level, void *facts)');
/** Path, access, sharing, security, how, attributes, template. */
const createFile = kernel32.func('__stdcall', 'CreateFileW', 'intptr_t', [
  'str16',
  'uint32',
  'uint32',
  koffi.pointer(SecurityAttributes),
  'uint32',
  'uint32',
  'intptr_t',
]);
const setFileTime = kernel32.func('bool __stdcall SetFileTime(intptr_t file, void *created, void *, void *)');
const closeHandle = kernel32.func('bool __stdcall CloseHandle(intptr_t file)');
const getFileSecurity = advapi32.func(
  'bool __stdcall GetFileSecurityW(str16 path, uint32 parts, void *descriptor, uint32 size, _Out_ uint32 *needed)',
);
const setFileSecurity = advapi32.func('bool __stdcall SetFileSecurityW(str16 path, uint32 parts, void *descriptor)');

const GENERIC_WRITE = 0x40000000;
const SHARE_ALL = 7;
const CREATE_NEW = 1;
const ACCESS_LIST = 4;
const LONGEST_DESCRIPTOR = 1 << 16;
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
  const hasRights = await promisify(getFileSecurity.async)(from, ACCESS_LIST, descriptor, descriptor.length, [0]);
  if (!hasRights) return false;

  const security = { length: koffi.sizeof(SecurityAttributes), descriptor, inherit: 0 };
  const kept = attributes & KEPT_ATTRIBUTES;
  const file = await promisify(createFile.async)(to, GENERIC_WRITE, SHARE_ALL, security, CREATE_NEW, kept, 0);
  if (file === -1) return false;
  await promisify(setFileTime.async)(file, created, null, null);
  await promisify(closeHandle.async)(file);
  // Windows has mixed in what the folder passes on now, which may be other than it was then.
  await promisify(setFileSecurity.async)(to, ACCESS_LIST, descriptor);

  if (attributes & ENCRYPTED && !((await factsOf(to)).attributes & ENCRYPTED)) {
    throw Object.assign(new Error('Windows does not encrypt the new file'), { code: 'EPERM' });
  }
  return true;
}

async function factsOf(path: string) {
  // Attributes, three dates and the size. Of a missing file all is zero.
  const facts = Buffer.alloc(36);
  await promisify(getFileAttributes.async)(path, 0, facts);
  return { attributes: facts.readUInt32LE(0), created: facts.subarray(4, 12) };
}
