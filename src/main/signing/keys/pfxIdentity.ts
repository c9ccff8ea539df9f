import type { SigningIdentity } from './signingIdentity';

/** The owner of a certificate file. */
export async function pfxIdentity(_p12: Uint8Array, _password: string): Promise<SigningIdentity> {
  throw new Error('not built yet');
}
