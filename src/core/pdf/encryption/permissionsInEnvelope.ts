import { ALL_PERMISSIONS, permissionBits } from './permissions';

export const SEED_BYTES = 20;

/**
 * The rights of those who open an envelope: behind its seed, the highest byte first. Some programs wrote the lowest first.
 * It shows in the half that means nothing, whose bits are all alike. An envelope for attachments alone has none.
 */
export function permissionsInEnvelope(content: Uint8Array): number {
  const bytes = content.slice(SEED_BYTES, SEED_BYTES + 4);
  if (bytes.length < 4) return permissionBits(ALL_PERMISSIONS);
  const isReserved = (half: Uint8Array) => half[0] === half[1] && (half[0] === 0 || half[0] === 0xff);
  if (!isReserved(bytes.subarray(0, 2)) && isReserved(bytes.subarray(2))) bytes.reverse();
  return bytes.reduce((bits, byte) => (bits << 8) | byte, 0);
}
