import type { PlatformFile } from '../../bridge/documents';
import type { StoredBytes } from '../../core/saving/fileVersion';

/** Fewer are sent in no time. */
const MANY = 1024 ** 2;

const known = new WeakMap<Uint8Array, StoredBytes>();

/**
 * Notes that these bytes were read from a file, or written to it. A recovery copy holds others than the file that it
 * names.
 */
export function noteStored({ bytes, location, version, recovery }: Omit<PlatformFile, 'name'>) {
  const { length } = bytes;
  if (location && version?.size === length && recovery === undefined) known.set(bytes, { location, version, length });
}

/** `longer` begins with the same bytes. */
export function noteSameStart(bytes: Uint8Array, longer: Uint8Array) {
  const stored = known.get(bytes);
  if (stored) known.set(longer, stored);
}

/** Where the core finds these bytes, or the first of them. */
export const storedStart = (bytes: Uint8Array) => (bytes.length < MANY ? undefined : known.get(bytes));

/** Has the core read a document itself where it can, for large ones take long to be sent. */
export async function askAbout<Answer>(
  bytes: Uint8Array,
  ask: (bytes: Uint8Array, stored?: StoredBytes) => Promise<Answer | null>,
): Promise<Answer> {
  const stored = storedStart(bytes);
  const answer = stored?.length === bytes.length ? await ask(new Uint8Array(), stored) : null;
  return answer ?? ((await ask(bytes)) as Answer);
}
