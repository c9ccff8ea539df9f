/** Names a picture or a file that a record holds. Records go to workers and other windows again and again, bytes once. */
export type BinaryId = string;

type Read = () => Uint8Array | undefined;

export type Binaries = ReturnType<typeof createBinaries>;

/**
 * The pictures and files that records name. What a stream holds goes with its file, and so do the records of its pages:
 * `hold` it for one that leaves them. The others stay for as long as the page of the window does.
 */
export function createBinaries() {
  const streams = new Map<BinaryId, WeakRef<object>>();
  const ofStreams = new WeakMap<object, { id: BinaryId; read: Read }>();
  const whole = new Map<BinaryId, Uint8Array>();

  const isSame = (a: Uint8Array, b: Uint8Array) =>
    a === b || (a.length === b.length && a.every((byte, at) => byte === b[at]));

  /** Nothing for what can't be read. */
  function get(id: BinaryId): Uint8Array | undefined {
    const stream = streams.get(id)?.deref();
    return whole.get(id) ?? (stream && ofStreams.get(stream)?.read());
  }

  return {
    get,
    /** Without those that can't be read. */
    bytesOf: (ids: Iterable<BinaryId>) =>
      new Map(
        Array.from(ids, id => [id, get(id)] as const).filter((entry): entry is [BinaryId, Uint8Array] => !!entry[1]),
      ),
    /** Equal bytes have one name. */
    keep(bytes: Uint8Array): BinaryId {
      for (const [id, kept] of whole) if (isSame(kept, bytes)) return id;
      const id = crypto.randomUUID();
      whole.set(id, bytes);
      return id;
    },
    /** What a stream of a file holds is read when it is asked for. One stream has one name. */
    keepStream(stream: object, read: Read): BinaryId {
      const id = ofStreams.get(stream)?.id ?? crypto.randomUUID();
      ofStreams.set(stream, { id, read });
      streams.set(id, new WeakRef(stream));
      return id;
    },
    hold(id: BinaryId) {
      const bytes = get(id);
      if (bytes) whole.set(id, bytes);
    },
    /** From another window, under the name that it has there. */
    put: (id: BinaryId, bytes: Uint8Array) => void whole.set(id, bytes),
  };
}
