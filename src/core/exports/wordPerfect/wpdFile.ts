// The frame of a WordPerfect 5.1 file. All of its numbers begin with the lowest byte.
import { joinBytes } from '../../../shared/joinBytes';

export const u16 = (...values: number[]) => values.flatMap(value => [value & 255, (value >> 8) & 255]);

const u32 = (value: number) => [...u16(value), ...u16(value >>> 16)];

export const zeros = (count: number): number[] => new Array<number>(count).fill(0);

/** A function with data of any length. */
export function wpdGroup(group: number, subgroup: number, data: readonly number[]): number[] {
  const length = u16(data.length + 4);
  return [group, subgroup, ...length, ...data, ...length, subgroup, group];
}

export interface WpdPacket {
  type: number;
  data: Uint8Array;
}

const PREFIX_SIZE = 16;
const BLOCK_SIZE = 50;
const PACKETS_PER_BLOCK = 4;

/** What is said about the document stands in packets in front of it, in blocks of four. */
export function wpdFile(area: readonly Uint8Array[], packets: readonly WpdPacket[] = []): Uint8Array<ArrayBuffer> {
  const blocks: Uint8Array[] = [];
  let at = PREFIX_SIZE;
  for (let first = 0; first < Math.max(1, packets.length); first += PACKETS_PER_BLOCK) {
    const inBlock = packets.slice(first, first + PACKETS_PER_BLOCK);
    let end = at + BLOCK_SIZE;
    const entries = inBlock.flatMap(({ type, data }) => {
      const entry = [...u16(type), ...u32(data.length), ...u32(end)];
      end += data.length;
      return entry;
    });
    const next = first + PACKETS_PER_BLOCK < packets.length ? end : 0;
    const index = [...u16(0xfffb, 5, BLOCK_SIZE), ...u32(next), ...entries];
    blocks.push(Uint8Array.from([...index, ...zeros(BLOCK_SIZE - index.length)]), ...inBlock.map(({ data }) => data));
    at = end;
  }
  // The document is one of WordPerfect 5.1, and isn't encrypted.
  const prefix = [0xff, 0x57, 0x50, 0x43, ...u32(at), 1, 10, 0, 1, ...zeros(4)];
  return joinBytes([Uint8Array.from(prefix), ...blocks, ...area]);
}
