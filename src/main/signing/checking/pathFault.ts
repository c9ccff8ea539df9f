// What speaks against a way from a certificate up to an authority that is trusted (RFC 5280, 6.1).
import { sameBytes } from '../../../core/pdf/strings';
import { type Certificate, isValidAt } from '../certificates/certificate';
import { mayName } from '../certificates/nameConstraints';
import { OID } from '../der/oids';
import { children, contentOf, readTlv } from '../der/readDer';

export interface PathFault {
  kind:
    | 'expired'
    /** A person, say, whom the user has taken for an authority. */
    | 'noAuthority'
    /** The authority may not certify other authorities. */
    | 'notAllowed'
    /** The authority may only certify people of other names. */
    | 'otherNames'
    /** Made for encryption, not for signatures. */
    | 'encryptionOnly'
    /** Made for web servers: whoever has one can get it for any name that he owns. */
    | 'serversOnly'
    /** Others can find it out, and sign with it. */
    | 'shortKey'
    /** Its limits can't be read here. */
    | 'unknownLimit';
  /** Whose certificate speaks against it. */
  certificate: Certificate;
}

/**
 * Nobody here asks for a policy, so that those of authorities decide nothing. What qualified certificates state beyond them
 * limits no identity.
 */
const KNOWN_EXTENSIONS: readonly string[] = [
  OID.keyUsage,
  OID.subjectAltName,
  OID.basicConstraints,
  OID.nameConstraints,
  OID.certificatePolicies,
  OID.policyMappings,
  OID.policyConstraints,
  OID.inhibitAnyPolicy,
  OID.crlDistributionPoints,
  OID.extendedKeyUsage,
  OID.qualifiedStatements,
];

/**
 * The first fault of a path, which goes from the signer up to the one that is trusted. A signer who is trusted himself has
 * none. Whether his certificate was valid at that time is no matter of the path.
 */
export function pathFault(path: readonly Certificate[], at: number): PathFault | undefined {
  const [signer, ...authorities] = path;
  if (!signer || !authorities.length) return undefined;
  const kinds = [
    kindOf(() => signerFault(signer)),
    ...authorities.map((_, index) => kindOf(() => authorityFault(path, index + 1, at))),
  ];
  const place = kinds.findIndex(kind => kind !== undefined);
  const [kind, certificate] = [kinds[place], path[place]];
  return kind && certificate && { kind, certificate };
}

/** Limits that are written wrongly are unknown, too. */
function kindOf(find: () => PathFault['kind'] | undefined) {
  try {
    return find();
  } catch {
    return 'unknownLimit';
  }
}

function signerFault(signer: Certificate) {
  if (hasShortKey(signer)) return 'shortKey';
  if (isForServersOnly(signer)) return 'serversOnly';
  if (hasUnknownLimit(signer)) return 'unknownLimit';
  return maySign(signer) ? undefined : 'encryptionOnly';
}

function authorityFault(path: readonly Certificate[], place: number, at: number) {
  const authority = path[place] as Certificate;
  const isTop = place === path.length - 1;
  const below = path.slice(0, place).filter((link, index) => index === 0 || !isSelfIssued(link));
  // An authority that is trusted may have renewed its certificate since.
  if (isTop ? at > Date.parse(authority.x509.validTo) : !isValidAt(authority.x509, at)) return 'expired';
  // Old certificates don't say whether their owner is one.
  if (!authority.x509.ca && authority.extension(OID.basicConstraints)) return 'noAuthority';
  if (hasShortKey(authority)) return 'shortKey';
  if (below.length - 1 > mostBelow(authority)) return 'notAllowed';
  if (hasUnknownLimit(authority)) return 'unknownLimit';
  if (!isTop && isForServersOnly(authority)) return 'serversOnly';
  return below.every(link => mayName(authority, link)) ? undefined : 'otherNames';
}

/** An authority may issue certificates for itself, which then count for none. */
const isSelfIssued = ({ issuerName, subjectName }: Certificate) => sameBytes(issuerName, subjectName);

/** How many other authorities may stand between this one and the signer. */
function mostBelow({ extension }: Certificate): number {
  const constraints = extension(OID.basicConstraints);
  const most = constraints && children(constraints, readTlv(constraints)).find(({ tag }) => tag === 0x02);
  return constraints && most ? contentOf(constraints, most).reduce((sum, octet) => sum * 256 + octet, 0) : Infinity;
}

/** Keys of 512 bits, which authorities once accepted, take some hours. Some of 1024 bits lack their first ones. */
const SHORTEST_KEY = 1000;

/** Of RSA. Other kinds have shorter ones. */
const hasShortKey = ({ x509 }: Certificate) =>
  (x509.publicKey.asymmetricKeyDetails?.modulusLength ?? SHORTEST_KEY) < SHORTEST_KEY;

const hasUnknownLimit = ({ critical }: Certificate) => critical.some(id => !KNOWN_EXTENSIONS.includes(id));

/** One of the first two bits: signatures, and those that commit. Without the extension all is allowed. */
function maySign({ extension }: Certificate): boolean {
  const usage = extension(OID.keyUsage);
  return !usage || !!((contentOf(usage, readTlv(usage))[1] ?? 0) & 0xc0);
}

export function isForServersOnly({ x509 }: Certificate): boolean {
  // Node calls the extended usages by this name.
  const uses = x509.keyUsage ?? [];
  return uses.includes(OID.serverAuth) && uses.every(use => use === OID.serverAuth || use === OID.clientAuth);
}
