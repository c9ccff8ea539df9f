/** Expands PackBits data into `to` and gives how many bytes it had; what it lacks stays as it is. */
export function unpackBits(data: Uint8Array, to: Uint8Array): number {
  let end = 0;
  for (let at = 0; at < data.length && end < to.length; ) {
    const length = data[at++] as number;
    if (length < 128) {
      const copied = data.subarray(at, at + Math.min(length + 1, to.length - end));
      to.set(copied, end);
      at += length + 1;
      end += copied.length;
    } else if (length > 128) {
      to.fill(data[at++] ?? 0, end, end + 257 - length);
      end += 257 - length;
    }
  }
  return Math.min(end, to.length);
}
