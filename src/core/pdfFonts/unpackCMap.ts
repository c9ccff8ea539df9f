import { emptyCMap, type ParsedCMap, textInRange } from './cmap';

/** The upper three bits of a record's first byte. */
const [CODE_SPACE, NOT_DEFINED, CID_CHAR, CID_RANGE, TEXT_CHAR, TEXT_RANGE, NOTE] = [0, 1, 2, 3, 4, 5, 7];
const NOTE_OF_BASE = 1;

/**
 * Reads a CMap in the packed form that the rendering engine ships. After a byte for the writing mode come records, each
 * a list of entries of one kind, in which a code is told by its distance from the one before. Throws when it is cut off.
 */
export function unpackCMap(data: Uint8Array): ParsedCMap {
  const cmap = emptyCMap();
  const reader = createReader(data);
  cmap.vertical = (reader.byte() & 1) === 1;

  while (!reader.done()) {
    const head = reader.byte();
    if (head >> 5 !== NOTE) readRecord(reader, head, cmap);
    else {
      const note = String.fromCharCode(...Array.from({ length: reader.number() }, reader.number));
      if ((head & 31) === NOTE_OF_BASE) cmap.base = note;
    }
  }
  return cmap;
}

function readRecord(reader: Reader, head: number, cmap: ParsedCMap) {
  const kind = head >> 5;
  const gapless = (head & 16) !== 0 && kind > NOT_DEFINED;
  /** Of the codes; in the records of texts, whose codes have two bytes, of the texts. */
  const bytes = (head & 15) + 1;
  let hi = 0;
  let cid = 0;
  let text = 0n;

  for (let index = 0, count = reader.number(); index < count; index++) {
    const first = index === 0;
    const lo = first ? Number(reader.fixed(kind >= TEXT_CHAR ? 2 : bytes)) : hi + 1 + (gapless ? 0 : reader.number());
    hi = kind === CID_CHAR || kind === TEXT_CHAR ? lo : lo + reader.number();

    if (kind === CODE_SPACE) cmap.ranges.push({ bytes, lo, hi });
    else if (kind === NOT_DEFINED) reader.number();
    else if (kind === CID_RANGE) cmap.cidRanges.push({ lo, hi, cid: reader.number() });
    else if (kind === CID_CHAR) {
      cid = first ? reader.number() : cid + 1 + Number(reader.signed());
      cmap.toCid.set(lo, cid);
    } else {
      text = first || kind === TEXT_RANGE ? reader.fixed(bytes) : text + 1n + reader.signed();
      const firstText = unitsOf(text, bytes);
      for (let code = lo; code <= hi; code++) cmap.toUnicode.set(code, textInRange(firstText, code - lo));
    }
  }
}

function unitsOf(value: bigint, bytes: number) {
  let text = '';
  for (let shift = 0; shift < bytes * 8; shift += 16) {
    text = String.fromCharCode(Number((value >> BigInt(shift)) & 0xffffn)) + text;
  }
  return text;
}

type Reader = ReturnType<typeof createReader>;

/** A text may have up to sixteen bytes, more than a number holds. */
function createReader(data: Uint8Array) {
  let at = 0;

  function byte() {
    const value = data[at++];
    if (value === undefined) throw new Error('the packed CMap is cut off');
    return value;
  }

  /** Seven bits a byte; the eighth says that more follow. */
  function variable() {
    for (let value = 0n; ; ) {
      const next = byte();
      value = (value << 7n) | BigInt(next & 127);
      if (next < 128) return value;
    }
  }

  return {
    byte,
    done: () => at >= data.length,
    number: () => Number(variable()),
    /** The lowest bit is the sign. */
    signed() {
      const value = variable();
      return value & 1n ? ~(value >> 1n) : value >> 1n;
    },
    fixed(bytes: number) {
      let value = 0n;
      for (let index = 0; index < bytes; index++) value = (value << 8n) | BigInt(byte());
      return value;
    },
  };
}
