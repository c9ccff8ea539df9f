import koffi from 'koffi';
import { type FileHolder, holderIn } from './fileHolder';
import { handleOf } from './placeOfOpened';

const advapi32 = koffi.load('advapi32.dll');
const readSecurity: (handle: number, parts: number, descriptor: Buffer, size: number, needed: [number]) => boolean =
  advapi32.func(
    'bool __stdcall GetKernelObjectSecurity(intptr_t handle, uint32 parts, void *descriptor, uint32 size, _Out_ uint32 *needed)',
  );
const openToken: (process: number, access: number, token: [number]) => boolean = advapi32.func(
  'bool __stdcall OpenProcessToken(intptr_t process, uint32 access, _Out_ intptr_t *token)',
);
const readToken: (token: number, kind: number, facts: Buffer, size: number, needed: [number]) => boolean =
  advapi32.func(
    'bool __stdcall GetTokenInformation(intptr_t token, int32 kind, void *facts, uint32 size, _Out_ uint32 *needed)',
  );
const closeHandle: (handle: number) => boolean = koffi
  .load('kernel32.dll')
  .func('bool __stdcall CloseHandle(intptr_t handle)');

const THIS_PROCESS = -1;
const TOKEN_QUERY = 8;
const TOKEN_USER = 1;
const OWNER_AND_ACCESS_LIST = 1 | 4;
const LONGEST_DESCRIPTOR = 1 << 16;

let user: string | undefined;

/** Whose an open file is. One that can't be told is nobody's. */
export function holderOfOpened(file: number): FileHolder {
  user ??= presentUser();
  const descriptor = Buffer.alloc(LONGEST_DESCRIPTOR);
  const isRead = readSecurity(handleOf(file), OWNER_AND_ACCESS_LIST, descriptor, descriptor.length, [0]);
  return user && isRead ? holderIn(descriptor, user) : 'another';
}

/** His SID in hexadecimal: the same whether the program has his rights of an administrator or not. */
function presentUser(): string | undefined {
  const token: [number] = [0];
  if (!openToken(THIS_PROCESS, TOKEN_QUERY, token)) return undefined;
  const facts = Buffer.alloc(256);
  const needed: [number] = [0];
  const isRead = readToken(token[0], TOKEN_USER, facts, facts.length, needed);
  closeHandle(token[0]);
  if (!isRead) return undefined;
  // First the address of the SID, which lies behind.
  const at = Number(facts.readBigUInt64LE() - BigInt(koffi.address(facts)));
  return facts.toString('hex', at, at + 8 + 4 * facts.readUInt8(at + 1));
}
