import { HASHES, type Hash } from '../der/oids';
import { children, contentOf, octets, oidOf, readTlv, type Tlv, timeOf } from '../der/readDer';

/** What the authority of a time stamp has signed (RFC 3161). */
export interface TstInfo {
  /** Undefined for a digest that nobody here can make. */
  hash: Hash | undefined;
  /** The digest that was there at that time. */
  imprint: Uint8Array;
  /** In milliseconds since 1970. */
  time: number | null;
  /** The number that came with the question, as it is encoded. */
  nonce: Uint8Array | null;
}

/** Fails for what is none. */
export function parseTstInfo(der: Uint8Array): TstInfo {
  const [, , imprint, , time, ...rest] = children(der, readTlv(der)) as [Tlv, Tlv, Tlv, Tlv, Tlv, ...Tlv[]];
  const [algorithm, digest] = children(der, imprint) as [Tlv, Tlv];
  const nonce = rest.find(({ tag }) => tag === 0x02);
  return {
    hash: HASHES.get(oidOf(der, children(der, algorithm)[0] as Tlv)),
    imprint: octets(der, digest),
    time: timeOf(der, time),
    nonce: nonce ? contentOf(der, nonce) : null,
  };
}
