import type { CertificateReport } from '../../../core/signing/report';
import { type Certificate, isValidAt, nameField, nameShown } from '../certificates/certificate';
import { certificateInfo } from '../certificates/certificateInfo';
import { OID } from '../der/oids';
import type { QualifiedSource } from '../trustedLists/qualifiedAuthorities';
import { isForServersOnly, type PathFault } from './pathFault';
import { isSame, type Way, waysUp, wayTo } from './waysUp';

export interface TrustSources {
  /** Certificates that the document brings along. They prove nothing, but may lead to one that does. */
  known: readonly Certificate[];
  /** The authorities that the workstation trusts. */
  anchors: readonly Certificate[];
  approved: readonly { certificate: Certificate; root: boolean }[];
  qualified: QualifiedSource;
}

export interface Judgement {
  report: CertificateReport;
  /** From the signer's certificate up to the nearest that is trusted, if any is: what has to be good. */
  path: Way;
  /** Why nobody who is trusted vouches for the signer, though a path leads to one. */
  fault: PathFault | undefined;
}

/**
 * Judges a certificate as it was at the time of signing, with the others that came with it. Without a proof of that time it
 * is the one that the signer gives: or else no signature would outlive its certificate.
 */
export function judgeCertificate(
  certificate: Certificate,
  others: readonly Certificate[],
  signedAt: number | null,
  { known, ...trusted }: TrustSources,
): Judgement {
  const ways = waysUp(certificate, [...others, ...known]);
  const { isTrusted, isApproved, authority, fault, path, chain } = findTrust(ways, signedAt ?? Date.now(), trusted);
  const { name, email, issuer, validFrom, validTo, selfSigned, serialNumber, sha1, sha256 } =
    certificateInfo(certificate);
  return {
    path,
    fault,
    report: {
      ...(isApproved && { approved: true }),
      ...(authority && {
        eutl: { provider: authority.provider, service: authority.service, country: authority.country },
      }),
      name,
      organization: nameField(certificate.subjectName, OID.organization),
      email,
      issuer,
      serialNumber,
      sha1,
      sha256,
      validFrom,
      validTo,
      selfSigned,
      validAtSigning: signedAt === null ? null : isValidAt(certificate.x509, signedAt),
      expired: Date.now() > Date.parse(validTo),
      chain: chain.map(({ subjectName, x509 }) => nameShown(subjectName) || x509.subject),
      ...(fault && { refused: true }),
      trust: isTrusted ? 'trusted' : selfSigned ? 'selfSigned' : 'unknown',
    },
  };
}

/** Who vouches for the certificate with which all these ways begin. */
function findTrust(ways: readonly Way[], at: number, { anchors, approved, qualified }: Omit<TrustSources, 'known'>) {
  const own = ways[0]?.[0] as Certificate;
  const lookFor = (trusted: readonly Certificate[]) => wayTo(trusted, ways, at);
  const anchored = lookFor(anchors);
  const isAnchored = !!anchored && !anchored.fault;
  // Who is approved himself needs nobody else's word.
  const isKnown = !isAnchored && approved.some(({ certificate }) => isSame(certificate, own));
  const roots = approved.flatMap(({ certificate, root }) => (root ? certificate : []));
  const identity = isAnchored || isKnown ? undefined : lookFor(roots);
  const authorities = qualified([...new Set(ways.flat())]);
  const listed = lookFor(authorities.map(({ certificate }) => certificate));

  const found = [anchored, identity, listed].flatMap(each => each ?? []);
  const good = found.filter(({ fault }) => !fault).map(({ way }) => way);
  const isTrusted = isKnown || good.length > 0;
  const chain = isAnchored ? anchored.way : wholeWay(good[0] ?? found[0]?.way ?? [own], ways);
  const nearest = good.toSorted((a, b) => a.length - b.length)[0];
  const top = listed?.fault ? undefined : listed?.way.at(-1);
  return {
    isTrusted,
    isApproved: isKnown || (!!identity && !identity.fault),
    authority: top && authorities.find(({ certificate }) => isSame(certificate, top)),
    fault: isTrusted
      ? undefined
      : (found[0]?.fault ?? (isForServersOnly(own) ? { kind: 'serversOnly' as const, certificate: own } : undefined)),
    chain,
    // The authority of who is approved himself can still take its word back. Nobody knows those above it.
    path: nearest ?? (isKnown ? chain.slice(0, 2) : chain),
  };
}

/** Goes on from the end of a way as far as it leads. */
function wholeWay(start: Way, ways: readonly Way[]): Way {
  let whole = start;
  for (const way of ways)
    if (way.length === whole.length + 1 && whole.every((link, at) => isSame(link, way[at] as Certificate))) whole = way;
  return whole;
}
