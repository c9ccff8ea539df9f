/** Opens the first of a file's envelopes that is for the user's certificate, and gives what is in it. */
export type OpenEnvelope = (envelopes: Uint8Array[]) => Promise<Uint8Array>;

/** What opens the file from now on in place of a password: see `keyAsPassword`. */
export async function unlockForPeople(_bytes: Uint8Array, _open: OpenEnvelope): Promise<string> {
  throw new Error('not there yet');
}
