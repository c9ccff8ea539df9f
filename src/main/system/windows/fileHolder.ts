/**
 * "user": nobody else may even read the file. "shared": others may read it. "exposed": they may change it. "another": it
 * isn't this user's at all.
 */
export type FileHolder = 'user' | 'shared' | 'exposed' | 'another';

/** Who may do all anyway: the system, and the administrators, who own as a group what one of them has made. */
const POWERS = ['010100000000000512000000', '01020000000000052000000020020000'];

/** To write, to append, to delete below a folder, to change the rights or the owner, and what stands for these. */
const CHANGING = 0x2 | 0x4 | 0x40 | 0x40000 | 0x80000 | 0x10000000 | 0x40000000;
const HAS_ACCESS_LIST = 4;
const ALLOWS = 0;
const DENIES = 1;
/** The entry is for what is made below a folder. */
const INHERIT_ONLY = 8;

/**
 * Whose a file is by its security descriptor (self-relative, with owner and access list). Accounts are SIDs in
 * hexadecimal: their names may come twice, in two domains.
 */
export function holderIn(descriptor: Buffer, user: string): FileHolder {
  const sidAt = (at: number) => descriptor.toString('hex', at, at + 8 + 4 * descriptor.readUInt8(at + 1));
  const [control, owner, list] = [descriptor.readUInt16LE(2), descriptor.readUInt32LE(4), descriptor.readUInt32LE(16)];
  // Without an owner it tells nothing, and without a list everybody may do all.
  if (!owner || !list || !(control & HAS_ACCESS_LIST)) return 'exposed';

  const readers = new Set([sidAt(owner)]);
  const writers = new Set([sidAt(owner)]);
  let at = list + 8;
  for (let left = descriptor.readUInt16LE(list + 4); left > 0; left--) {
    const [kind, flags, size] = [
      descriptor.readUInt8(at),
      descriptor.readUInt8(at + 1),
      descriptor.readUInt16LE(at + 2),
    ];
    if (kind > DENIES) return 'exposed';
    if (kind === ALLOWS && !(flags & INHERIT_ONLY)) {
      readers.add(sidAt(at + 8));
      if (descriptor.readUInt32LE(at + 4) & CHANGING) writers.add(sidAt(at + 8));
    }
    at += size;
  }
  if (!readers.has(user)) return 'another';
  const hasOthers = (accounts: Set<string>) => [...accounts].some(each => each !== user && !POWERS.includes(each));
  if (hasOthers(writers)) return 'exposed';
  return hasOthers(readers) ? 'shared' : 'user';
}
