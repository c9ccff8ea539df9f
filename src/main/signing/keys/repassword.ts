/** The same key and certificates, under another password. */
export async function repasswordPfx(_p12: Uint8Array, _password: string, _newPassword: string): Promise<Uint8Array> {
  throw new Error('not built yet');
}
