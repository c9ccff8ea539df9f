/*
 * Builds a new archive from a copy of the old one, followed by the replaced entries, a new
 * directory and a new end. Since the copy stays in front at its full length, the untouched entries
 * keep their offsets, and their records can be reused as they are. Entries are looked up by
 * identity, and their bytes have to be views into the same buffer as the archive.
 */
import { zipSync } from 'fflate';
import { joinBytes } from '../../shared/joinBytes';
import { type ZipEntry, zipEntries } from './zipEntries';

const END = [0x50, 0x4b, 5, 6];
const END_SIZE = 22;
const LOCAL_OFFSET = 42;

/** The archive with other bytes in some of its entries. The rest is taken over as it is packed. */
export function replaceEntries(
  archive: Uint8Array,
  entries: readonly ZipEntry[],
  replaced: ReadonlyMap<ZipEntry, Uint8Array>,
): Uint8Array {
  const kept = archive.slice();
  const parts = [kept];
  const records: Uint8Array[] = [];
  let length = kept.length;
  for (const entry of entries) {
    const bytes = replaced.get(entry);
    // Empty bytes are an object too, so they do replace an entry; only a missing one is kept.
    if (!bytes) {
      records.push(entry.record);
      continue;
    }
    // Whoever repairs a damaged archive would find them again.
    kept.fill(0, entry.packed.byteOffset - archive.byteOffset, endOf(entry.packed) - archive.byteOffset);
    const alone = zipSync({ [entry.name]: bytes }, { level: 0 });
    const [{ record }] = zipEntries(alone) as [ZipEntry];
    const packed = alone.subarray(0, record.byteOffset);
    // A copy has a buffer of its own, in which the record starts at 0.
    const moved = record.slice();
    new DataView(moved.buffer).setUint32(LOCAL_OFFSET, length, true);
    parts.push(packed);
    records.push(moved);
    length += packed.length;
  }
  const directory = joinBytes(records);
  const end = new Uint8Array(END_SIZE);
  end.set(END);
  const view = new DataView(end.buffer);
  for (const field of [8, 10]) view.setUint16(field, records.length, true);
  view.setUint32(12, directory.length, true);
  view.setUint32(16, length, true);
  return joinBytes([...parts, directory, end]);
}

const endOf = ({ byteOffset, length }: Uint8Array) => byteOffset + length;
