import type { EnvelopeRequest, Opening } from './envelope';

/** The letter that goes with an envelope: it says how to open it, and never holds the password. */
export function envelopeMailBody(_request: EnvelopeRequest, _opening: Opening, _signed: boolean): string {
  throw new Error('not there yet');
}
