// Whom an authority may certify, where its own certificate limits it to some names (RFC 5280, 4.2.1.10).
import { latin1 } from '../../../core/pdf/strings';
import { OID } from '../der/oids';
import { children, contentOf, readTlv, type Tlv } from '../der/readDer';
import { type Certificate, nameParts } from './certificate';

/** A name of any kind, as extensions write it. Its tag tells the kind. */
interface GeneralName {
  tag: number;
  value: Uint8Array;
}

const [MAIL, DNS, DIRECTORY, URI, IP] = [0x81, 0x82, 0xa4, 0x86, 0x87];

/** Whether the authority may give its word for everything that the certificate calls its owner. */
export function mayName({ extension }: Certificate, certificate: Certificate): boolean {
  const limits = extension(OID.nameConstraints);
  if (!limits) return true;
  const lists = children(limits, readTlv(limits));
  const trees = (wanted: number) =>
    lists.filter(({ tag }) => tag === wanted).flatMap(list => children(limits, list).map(tree => rootOf(limits, tree)));
  const [permitted, excluded] = [trees(0xa0), trees(0xa1)];
  return namesOf(certificate).every(name => {
    const sameKind = ({ tag }: GeneralName) => tag === name.tag;
    const allowed = permitted.filter(sameKind);
    return (
      (!allowed.length || allowed.some(tree => isWithin(name, tree))) &&
      !excluded.filter(sameKind).some(tree => isWithin(name, tree))
    );
  });
}

/** The name at the top of a tree of names. */
function rootOf(bytes: Uint8Array, tree: Tlv): GeneralName {
  const [base, ...depths] = children(bytes, tree);
  // No authority uses the depths that a tree could have: all begin at 0.
  if (!base || depths.some(depth => depth.tag !== 0x80 || contentOf(bytes, depth).some(octet => octet !== 0)))
    throw new Error('names limited in an unknown way');
  return { tag: base.tag, value: contentOf(bytes, base) };
}

function namesOf({ subjectName, extension }: Certificate): GeneralName[] {
  const alternative = extension(OID.subjectAltName);
  const others = alternative ? children(alternative, readTlv(alternative)) : [];
  const own = nameParts(subjectName).flat();
  return [
    ...(own.length ? [{ tag: DIRECTORY, value: subjectName }] : []),
    // Older certificates have the address in the name itself.
    ...own.flatMap(({ type, text }) => (type === OID.emailAddress ? { tag: MAIL, value: Buffer.from(text) } : [])),
    ...others.map(item => ({ tag: item.tag, value: contentOf(alternative as Uint8Array, item) })),
  ];
}

/** Fails for kinds of names that nobody here can compare. */
function isWithin(name: GeneralName, tree: GeneralName): boolean {
  const [text, limit] = [textIn(name), textIn(tree)];
  if (name.tag === DIRECTORY) return isBelow(name.value, tree.value);
  if (name.tag === DNS) return !limit || text === limit || text.endsWith(limit.startsWith('.') ? limit : `.${limit}`);
  if (name.tag === URI) return isHostWithin(new URL(text).hostname, limit);
  if (name.tag === MAIL) return limit.includes('@') ? text === limit : isHostWithin(text.slice(hostStart(text)), limit);
  if (name.tag === IP) return isAddressWithin(name.value, tree.value);
  throw new Error('names of an unknown kind');
}

const hostStart = (address: string) => address.lastIndexOf('@') + 1;

/** What stands before an @ may tell upper case from lower case; hosts never do. */
function textIn({ value }: GeneralName) {
  const text = latin1(value);
  const start = hostStart(text);
  return text.slice(0, start) + text.slice(start).toLowerCase();
}

/** ".example.org" stands for all below it, "example.org" for itself alone. */
const isHostWithin = (host: string, limit: string) => (limit.startsWith('.') ? host.endsWith(limit) : host === limit);

/** The limit has a mask behind its address. */
const isAddressWithin = (address: Uint8Array, limit: Uint8Array) =>
  limit.length === 2 * address.length &&
  address.every((octet, at) => {
    const mask = limit[address.length + at] as number;
    return (octet & mask) === ((limit[at] as number) & mask);
  });

/** Whether a name begins with all parts of the other. Programs differ in how they encode the same text. */
function isBelow(name: Uint8Array, top: Uint8Array): boolean {
  const [parts, wanted] = [name, top].map(each =>
    nameParts(each).map(part =>
      part
        .map(({ type, text }) => `${type}=${text.trim().replace(/\s+/g, ' ').toLowerCase()}`)
        .sort()
        .join('+'),
    ),
  ) as [string[], string[]];
  return wanted.every((part, at) => part === parts[at]);
}
