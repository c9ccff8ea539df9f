import type { SignatureFormat } from '../../../core/signing/request';
import type { SigningIdentity } from '../keys/signingIdentity';
import type { TimestampServer } from '../servers/timestamp';

export interface CmsChoice {
  /** The SHA-256 of what is signed. */
  digest: Uint8Array;
  identity: SigningIdentity;
  date: Date;
  format: SignatureFormat;
  timestampServer?: TimestampServer | undefined;
}

export interface CmsResult {
  der: Uint8Array;
  /** What the server has certified, in ISO 8601. */
  timestamp: string | null;
  /** Why there is none though it was asked for. */
  timestampError?: string;
}

/** A signature that stands apart from what it signs (RFC 5652). A server that gives no time spoils nothing. */
export async function cmsSignature(_choice: CmsChoice): Promise<CmsResult> {
  throw new Error('not built yet');
}
