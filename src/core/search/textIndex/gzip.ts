// Both ways piece by piece: an index is never in memory as one text.

/** Given at once, they would all wait in the stream. */
const PIECE = 1 << 20;

export const gunzip = (bytes: Uint8Array) =>
  through(new DecompressionStream('gzip'), piecesOf(bytes as Uint8Array<ArrayBuffer>));

export const gzip = (parts: Iterable<Uint8Array<ArrayBuffer>>) => through(new CompressionStream('gzip'), parts);

function* piecesOf(bytes: Uint8Array<ArrayBuffer>) {
  for (let at = 0; at < bytes.length; at += PIECE) yield bytes.subarray(at, at + PIECE);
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
