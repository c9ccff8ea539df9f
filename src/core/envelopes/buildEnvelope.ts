import type { DocumentSecurity } from '../protection/security';
import type { EnvelopeOptions, EnvelopeRequest } from './envelope';

/** A PDF that carries files of any kind, encrypted with `security`: by password, or for people (`lockForPeople`). */
export async function buildEnvelope(
  _request: EnvelopeRequest,
  _security: DocumentSecurity | null,
  _options: EnvelopeOptions = { kind: 'envelope' },
): Promise<Uint8Array> {
  throw new Error('not there yet');
}
