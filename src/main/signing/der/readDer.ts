// Reads ASN.1 as certificates and signatures have it: DER, and the forms of BER that other programs write.
import { latin1 } from '../../../core/pdf/strings';
import { joinBytes } from '../../../shared/joinBytes';
import { t } from '../../i18n';

/** One item, as places in its bytes. */
export interface Tlv {
  /** The first octet, with its class. */
  tag: number;
  start: number;
  valueStart: number;
  valueEnd: number;
  end: number;
  /** The item tells no length, and ends with two zeros. */
  indefinite: boolean;
}

const truncated = () => new Error(t('structure ASN.1 tronquée'));
/** Deeper than any signature, far less than the stack holds. */
const MAX_DEPTH = 100;

/** Fails rather than read beyond `limit`. */
export function readTlv(bytes: Uint8Array, at = 0, limit = bytes.length, depth = 0): Tlv {
  if (at + 2 > limit || depth > MAX_DEPTH) throw truncated();
  const tag = bytes[at] as number;
  let next = at + 1;
  // The number of a high tag fills further octets.
  if ((tag & 0x1f) === 0x1f) {
    while ((bytes[next] ?? 0) & 0x80) next++;
    next++;
  }
  if (next >= limit) throw truncated();
  const first = bytes[next++] as number;
  if (first === 0x80) {
    let inner = next;
    while (inner + 1 < limit && (bytes[inner] !== 0 || bytes[inner + 1] !== 0)) {
      inner = readTlv(bytes, inner, limit, depth + 1).end;
    }
    if (inner + 1 >= limit) throw truncated();
    return { tag, start: at, valueStart: next, valueEnd: inner, end: inner + 2, indefinite: true };
  }
  let length = first;
  if (first > 0x80) {
    const octets = first & 0x7f;
    if (octets > 4) throw new Error(t('longueur ASN.1 invalide'));
    if (next + octets > limit) throw truncated();
    length = 0;
    for (let octet = 0; octet < octets; octet++) length = length * 256 + (bytes[next++] as number);
  }
  const end = next + length;
  if (end > limit) throw truncated();
  return { tag, start: at, valueStart: next, valueEnd: end, end, indefinite: false };
}

/** What stands in an item, one after the other. */
export function children(bytes: Uint8Array, { valueStart, valueEnd }: Tlv): Tlv[] {
  const items: Tlv[] = [];
  for (let at = valueStart; at < valueEnd; ) {
    const item = readTlv(bytes, at, valueEnd);
    items.push(item);
    at = item.end;
  }
  return items;
}

/** The content of an item, as a view of the bytes. So is the next. */
export const contentOf = (bytes: Uint8Array, { valueStart, valueEnd }: Tlv) => bytes.subarray(valueStart, valueEnd);
export const rawOf = (bytes: Uint8Array, { start, end }: Tlv) => bytes.subarray(start, end);

/** The bytes of an OCTET STRING, which may come in pieces. */
export function octets(bytes: Uint8Array, item: Tlv): Uint8Array {
  if (item.tag === 0x04) return contentOf(bytes, item);
  if (item.tag === 0x24) return joinBytes(children(bytes, item).map(piece => octets(bytes, piece)));
  throw new Error(t('OCTET STRING attendue'));
}

/** The octets of an item where the tag says only where it stands. */
export const taggedOctets = (bytes: Uint8Array, item: Tlv) =>
  item.tag & 0x20 ? joinBytes(children(bytes, item).map(piece => octets(bytes, piece))) : contentOf(bytes, item);

/** "1.2.840.113549.1.7.2". */
export function oidOf(bytes: Uint8Array, item: Tlv): string {
  const arcs: number[] = [];
  let value = 0;
  for (const octet of contentOf(bytes, item)) {
    value = value * 128 + (octet & 0x7f);
    if (octet & 0x80) continue;
    if (arcs.length) arcs.push(value);
    else {
      const first = Math.min(Math.floor(value / 40), 2);
      arcs.push(first, value - 40 * first);
    }
    value = 0;
  }
  return arcs.join('.');
}

const UTC_TIME = /^(\d\d)(\d\d)(\d\d)(\d\d)(\d\d)(\d\d)?(?:\.\d+)?(Z|[+-]\d{4})?$/;
const GENERALIZED_TIME = /^(\d{4})(\d\d)(\d\d)(\d\d)(\d\d)?(\d\d)?(?:[.,]\d+)?(Z|[+-]\d{4})?$/;

/** In milliseconds since 1970. The fraction of a second is left out. */
export function timeOf(bytes: Uint8Array, item: Tlv): number | null {
  const isShort = item.tag === 0x17;
  const match = (isShort ? UTC_TIME : GENERALIZED_TIME).exec(latin1(contentOf(bytes, item)));
  if (!match) return null;
  const [year = 0, month = 0, day = 0, hour = 0, minute = 0, second = 0] = match
    .slice(1, 7)
    .map(part => Number(part ?? 0));
  const fullYear = isShort ? year + (year < 50 ? 2000 : 1900) : year;
  const zone = match[7] ?? 'Z';
  const minutes = zone === 'Z' ? 0 : Number(`${zone[0]}1`) * (Number(zone.slice(1, 3)) * 60 + Number(zone.slice(3)));
  return Date.UTC(fullYear, month - 1, day, hour, minute, second) - minutes * 60_000;
}

export function requiredTime(bytes: Uint8Array, item: Tlv): number {
  const time = timeOf(bytes, item);
  if (time === null) throw truncated();
  return time;
}
