// A list of very many entries on its way from a worker. To receive it at once would hold up the page.

/** So many entries are read in a few milliseconds. */
const ENTRIES = 1000;

export function packList(list: readonly unknown[]): Uint8Array[] {
  const pieces: Uint8Array[] = [];
  for (let at = 0; at < list.length; at += ENTRIES)
    pieces.push(new TextEncoder().encode(JSON.stringify(list.slice(at, at + ENTRIES))));
  return pieces;
}

export async function unpackList(pieces: readonly Uint8Array[], pause: () => Promise<unknown>): Promise<unknown[]> {
  const list: unknown[] = [];
  for (const piece of pieces) {
    if (list.length) await pause();
    for (const entry of JSON.parse(new TextDecoder().decode(piece))) list.push(entry);
  }
  return list;
}
