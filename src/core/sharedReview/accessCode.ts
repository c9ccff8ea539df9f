import { sha256 } from '@noble/hashes/sha2.js';
import { toHex } from '../pdf/strings';
import type { ReviewSettings } from './reviewFiles';

const hashAccessCode = (code: string, salt: string) =>
  toHex(sha256(new TextEncoder().encode(`${salt}:${code.trim()}`)));

/** What of a code goes into the common folder. Nothing for one of blanks alone. */
export function newAccessCode(code: string): ReviewSettings['code'] {
  const salt = crypto.randomUUID();
  return code.trim() ? { salt, hash: hashAccessCode(code, salt) } : undefined;
}

export const accessCodeMatches = ({ code }: Pick<ReviewSettings, 'code'>, typed: string) =>
  !code || hashAccessCode(typed, code.salt) === code.hash;
