import { t } from '../../i18n';
import type { Certificate } from '../certificates/certificate';

/** What an authority has said of one certificate. Times are in milliseconds since 1970. */
export interface Statement {
  source: 'OCSP' | 'CRL';
  status: 'good' | 'revoked' | 'unknown';
  revokedAt: number | null;
  saidAt: number;
  /** The statement holds from then to then. */
  from: number;
  until: number;
  /** Certificates are forgotten once they have expired, but for those that expired since then. */
  remembersFrom: number;
}

/** Why an answer is none; it says itself where it came from. */
export class NoStatement extends Error {}

/** Clocks are seldom quite right. */
const TOLERANCE_MS = 10 * 60_000;

/** Fails for a statement that says nothing of the certificate as it was at that time. */
export function requireCurrent({ status, from, until, remembersFrom }: Statement, { x509 }: Certificate, at: number) {
  if (from > Date.now() + TOLERANCE_MS || at > until + TOLERANCE_MS)
    throw new NoStatement(t('la réponse de l’autorité est périmée'));
  const expiry = Date.parse(x509.validTo);
  if (status === 'good' && from > expiry && remembersFrom > expiry)
    throw new NoStatement(t('le certificat a expiré, et son autorité ne dit plus s’il a été révoqué'));
}

export const isSaidSince = ({ from }: Statement, time: number) => from + TOLERANCE_MS >= time;
