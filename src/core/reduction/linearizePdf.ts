/** A finished file with its first page at its beginning: readers on the Web show it before they have the rest. */
export async function linearizePdf(_bytes: Uint8Array, _password?: string): Promise<Uint8Array> {
  throw new Error('not there yet');
}
