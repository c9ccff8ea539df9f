/** Names a picture or a file that a record holds. Records go to workers and other windows again and again, bytes once. */
export type BinaryId = string;

type Read = () => Uint8Array | undefined;

export type Binaries = ReturnType<typeof createBinaries>;

/** The pictures and files that records name. They stay for as long as the page does: undo may bring a record back. */
export function createBinaries() {
  const readers = new Map<BinaryId, Read>();
  const whole = new Map<BinaryId, Uint8Array>();
  const ofStreams = new WeakMap<object, BinaryId>();

  const isSame = (a: Uint8Array, b: Uint8Array) =>
    a === b || (a.length === b.length && a.every((byte, at) => byte === b[at]));

  return {
    /** Equal bytes have one name. */
    keep(bytes: Uint8Array): BinaryId {
      for (const [id, kept] of whole) if (isSame(kept, bytes)) return id;
      const id = crypto.randomUUID();
      whole.set(id, bytes);
      return id;
    },
    /** What a stream of a file holds is read when it is asked for. One stream has one name. */
    keepStream(stream: object, read: Read): BinaryId {
      const id = ofStreams.get(stream) ?? crypto.randomUUID();
      ofStreams.set(stream, id);
      readers.set(id, read);
      return id;
    },
    /** From another window, under the name that it has there. */
    put: (id: BinaryId, bytes: Uint8Array) => void whole.set(id, bytes),
    /** Nothing for what can't be read. */
    get: (id: BinaryId): Uint8Array | undefined => whole.get(id) ?? readers.get(id)?.(),
  };
}
