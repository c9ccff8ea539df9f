import { sameBytes } from '../../../core/pdf/strings';
import type { CertificateReport } from '../../../core/signing/report';
import { type Certificate, issuedBy, isValidAt, nameField, nameShown } from '../certificates/certificate';
import { certificateInfo } from '../certificates/certificateInfo';
import { OID } from '../der/oids';
import type { QualifiedSource } from '../trustedLists/qualifiedAuthorities';
import { trustAnchors } from './trustAnchors';

export interface TrustSources {
  /** Certificates that the document brings along. They prove nothing, but may lead to one that does. */
  known: readonly Certificate[];
  approved: readonly { certificate: Certificate; root: boolean }[];
  qualified: QualifiedSource;
}

export interface Judgement {
  report: CertificateReport;
  /** The signer's certificate, then those above it, as far as they are known. */
  chain: Certificate[];
  /** From the signer's certificate up to the nearest that is trusted, if any is: what has to be good. */
  path: Certificate[];
  /** Only a web server may use the certificate: whoever has one can get it for any name that he owns. */
  forServersOnly: boolean;
}

const MOST_STEPS = 8;

const isSame = (a: Certificate, b: Certificate) => sameBytes(a.der, b.der);
const has = (chain: readonly Certificate[], certificate: Certificate) => chain.some(link => isSame(link, certificate));

/** Judges a certificate as it was at the time of signing, with the others that came with it. */
export function judgeCertificate(
  certificate: Certificate,
  others: readonly Certificate[],
  signedAt: number | null,
  { known, approved, qualified }: TrustSources,
): Judgement {
  const { chain, anchored } = chainOf(certificate, [...others, ...known]);
  const forServersOnly = isForServersOnly(certificate);
  const vouches = (authority: Certificate) =>
    !forServersOnly && (has(chain, authority) || chain.some(link => issuedBy(link, authority)));
  const add = (authority: Certificate) => void (has(chain, authority) || chain.push(authority));

  const isAnchored = anchored && !forServersOnly;
  const identity = isAnchored
    ? undefined
    : approved.find(({ certificate: own, root }) => isSame(own, certificate) || (root && vouches(own)));
  if (identity) add(identity.certificate);
  const authority = qualified(chain).find(({ certificate: own }) => vouches(own));
  const path = pathTo(
    chain,
    [identity, authority].flatMap(found => found?.certificate ?? []),
  );
  if (authority) add(authority.certificate);

  const { name, email, issuer, validFrom, validTo, selfSigned, serialNumber, sha1, sha256 } =
    certificateInfo(certificate);
  const isTrusted = isAnchored || identity || authority;
  return {
    chain,
    path,
    forServersOnly: forServersOnly && !isTrusted,
    report: {
      ...(identity && { approved: true }),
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
      trust: isTrusted ? 'trusted' : selfSigned ? 'selfSigned' : 'unknown',
    },
  };
}

function chainOf(certificate: Certificate, others: readonly Certificate[]) {
  const chain = [certificate];
  for (let current = certificate; chain.length <= MOST_STEPS; ) {
    const anchors = trustAnchors();
    if (anchors.some(anchor => isSame(anchor, current))) return { chain, anchored: true };
    const anchor = anchors.find(candidate => issuedBy(current, candidate));
    if (anchor) return { chain: [...chain, anchor], anchored: true };
    const parent = others.find(other => other.x509.ca && !has(chain, other) && issuedBy(current, other));
    if (!parent) break;
    chain.push(parent);
    current = parent;
  }
  return { chain, anchored: false };
}

/** Up to the nearest of these that has issued a link of the chain, or else all of it. */
function pathTo(chain: readonly Certificate[], trusted: readonly Certificate[]) {
  for (const [index, link] of chain.entries()) {
    const issuer = trusted.find(own => !isSame(own, link) && issuedBy(link, own));
    if (issuer) return [...chain.slice(0, index + 1), issuer];
  }
  return [...chain];
}

function isForServersOnly({ x509 }: Certificate): boolean {
  // Node calls the extended usages by this name.
  const uses = x509.keyUsage ?? [];
  return uses.includes(OID.serverAuth) && uses.every(use => use === OID.serverAuth || use === OID.clientAuth);
}
