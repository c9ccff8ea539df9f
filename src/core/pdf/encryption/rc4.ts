/** Enciphers and deciphers alike. */
export function rc4(key: Uint8Array, data: Uint8Array): Uint8Array {
  const state = new Uint8Array(256);
  for (let i = 0; i < 256; i++) state[i] = i;
  /** Swaps two bytes of the state and gives their sum. */
  const swap = (i: number, j: number) => {
    const [a, b] = [state[i] as number, state[j] as number];
    state[i] = b;
    state[j] = a;
    return (a + b) & 255;
  };
  for (let i = 0, j = 0; i < 256; i++) {
    j = (j + (state[i] as number) + (key[i % key.length] as number)) & 255;
    swap(i, j);
  }
  const result = new Uint8Array(data.length);
  for (let at = 0, j = 0; at < data.length; at++) {
    const i = (at + 1) & 255;
    j = (j + (state[i] as number)) & 255;
    result[at] = (data[at] as number) ^ (state[swap(i, j)] as number);
  }
  return result;
}
