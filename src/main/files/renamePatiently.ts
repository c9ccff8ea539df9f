import { rename } from 'node:fs/promises';
import { setTimeout } from 'node:timers/promises';
import { TRANSIENT_CODES } from '../saving/safeWrite';
import { codeOf } from '../saving/writeError';

/** Antivirus and indexer hold a file for a moment when it is new. The waits are in ms. */
export async function renamePatiently(from: string, to: string, waits = [100, 300, 700, 1500]) {
  for (const wait of [...waits, undefined]) {
    try {
      return await rename(from, to);
    } catch (error) {
      if (wait === undefined || !TRANSIENT_CODES.has(codeOf(error))) throw error;
      await setTimeout(wait);
    }
  }
}
