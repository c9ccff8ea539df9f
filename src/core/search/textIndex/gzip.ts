// Packs and unpacks piece by piece: an index is never in memory as one text.

/** Given at once, they would all wait in the stream. */
const PIECE = 1 << 20;

export const gunzip = (parts: readonly Uint8Array[]) => through(new DecompressionStream('gzip'), piecesOf(parts));

export const gzip = (parts: Iterable<Uint8Array<ArrayBuffer>>) => through(new CompressionStream('gzip'), parts);

function* piecesOf(parts: readonly Uint8Array[]) {
  for (const part of parts as readonly Uint8Array<ArrayBuffer>[])
    for (let at = 0; at < part.length; at += PIECE) yield part.subarray(at, at + PIECE);
}

async function* through({ writable, readable }: CompressionStream, parts: Iterable<Uint8Array<ArrayBuffer>>) {
  const writer = writable.getWriter();
  const written = (async () => {
    for (const part of parts) await writer.write(part);
    await writer.close();
  })();
  // Whoever reads gets the failure.
  written.catch(() => {});
  yield* readable;
  await written;
}
