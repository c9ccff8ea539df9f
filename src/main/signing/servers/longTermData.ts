import type { LtvSummary } from '../../../core/signing/request';
import type { Certificate } from '../certificates/certificate';

/**
 * Adds to a signed file what proves its signature for years: the certificates and what their authorities say of them.
 * Fails when one was revoked.
 */
export async function addLtv(
  _pdf: Uint8Array,
  _chain: readonly Certificate[],
): Promise<{ bytes: Uint8Array; summary: LtvSummary }> {
  throw new Error('not built yet');
}
