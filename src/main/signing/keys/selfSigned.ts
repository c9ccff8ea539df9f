import type { SelfSignedRequest } from '../../../core/signing/request';

/** Makes a key with its certificate, and gives both as a file that the password protects. */
export async function createSelfSignedCertificate(_request: SelfSignedRequest): Promise<Uint8Array> {
  throw new Error('not built yet');
}
