import type { ThreadFonts } from '../../systemFonts/threadFonts';

/** What signing needs of the core itself: its thread asks for it. */
export interface CoreServices extends ThreadFonts {
  /** The chain of a certificate of the system, the signer's own first. */
  certificateChain(thumbprint: string): Promise<Uint8Array[]>;
  /** Signs a SHA-256 digest with the key of a certificate of the system. `parentWindow` owns what asks for a code. */
  signDigest(thumbprint: string, digest: Uint8Array, parentWindow?: string): Promise<Uint8Array>;
}
