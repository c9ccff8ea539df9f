import { sameBytes } from '../../../core/pdf/strings';
import { type Certificate, isSelfSigned, issuedBy } from '../certificates/certificate';
import { type PathFault, pathFault } from './pathFault';

/** No honest chain is as long. */
const MOST_STEPS = 8;
/** Authorities certify each other, but a forger could make a maze of it. */
const MOST_WAYS = 100;
/** He could also attach thousands of authorities of one name, and checking a signature can take a millisecond. */
const MOST_CHECKS = 200;

/** From the signer's certificate up. */
export type Way = readonly Certificate[];

/**
 * All ways from a certificate up through those that came with it, each after the one that it goes on from. Of authorities
 * that others have certified too, or that have renewed their certificate, there are several.
 */
export function waysUp(certificate: Certificate, others: readonly Certificate[]): Way[] {
  const authorities = [...new Map(others.map(other => [other.x509.fingerprint256, other])).values()].filter(
    ({ x509 }) => x509.ca,
  );
  const issuers = new Map<Certificate, Certificate[]>();
  let checks = 0;
  const isIssuer = (link: Certificate, other: Certificate) =>
    link.x509.checkIssued(other.x509) && ++checks <= MOST_CHECKS && issuedBy(link, other);
  function issuersOf(link: Certificate) {
    const found = issuers.get(link) ?? authorities.filter(other => isIssuer(link, other));
    issuers.set(link, found);
    return found;
  }
  const ways: Way[] = [];
  (function climb(way: Way) {
    if (ways.length === MOST_WAYS) return;
    ways.push(way);
    const last = way.at(-1) as Certificate;
    if (way.length > MOST_STEPS || isSelfSigned(last)) return;
    for (const issuer of issuersOf(last)) if (!includes(way, issuer)) climb([...way, issuer]);
  })([certificate]);
  return ways;
}

export const isSame = (a: Certificate, b: Certificate) => sameBytes(a.der, b.der);
const includes = (way: Way, certificate: Certificate) => way.some(link => isSame(link, certificate));

export interface TrustedWay {
  way: Way;
  /** What speaks against it, and against any other one. */
  fault: PathFault | undefined;
}

/** The first good way up to one of these authorities, or else the first of all. */
export function wayTo(trusted: readonly Certificate[], ways: readonly Way[], at: number): TrustedWay | undefined {
  let refused: TrustedWay | undefined;
  for (const way of ways) {
    const last = way.at(-1) as Certificate;
    for (const top of trusted) {
      const isThere = isSame(top, last);
      if (!isThere && (includes(way, top) || !issuedBy(last, top))) continue;
      const whole = isThere ? way : [...way, top];
      const fault = pathFault(whole, at);
      if (!fault) return { way: whole, fault };
      refused ??= { way: whole, fault };
    }
  }
  return refused;
}
