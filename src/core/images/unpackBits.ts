/** Expands PackBits data into `to`; what it lacks stays as it is. */
export function unpackBits(data: Uint8Array, to: Uint8Array) {
  for (let at = 0, end = 0; at < data.length && end < to.length; ) {
    const length = data[at++] as number;
    if (length < 128) {
      const copied = data.subarray(at, Math.min(at + length + 1, at + to.length - end));
      to.set(copied, end);
      at += length + 1;
      end += length + 1;
    } else if (length > 128) {
      to.fill(data[at++] ?? 0, end, end + 257 - length);
      end += 257 - length;
    }
  }
}
