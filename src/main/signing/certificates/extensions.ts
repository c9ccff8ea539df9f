import { children, contentOf, octets, oidOf, type Tlv } from '../der/readDer';

/** What certificates, revocation lists and the answers of authorities say beyond their fixed parts. */
export interface Extension {
  id: string;
  /** Who doesn't know it must leave the whole alone. */
  critical: boolean;
  value: Uint8Array;
}

/** `list` is the SEQUENCE of them all. */
export function readExtensions(der: Uint8Array, list: Tlv | undefined): Extension[] {
  return (list ? children(der, list) : []).map(item => {
    const [id, ...rest] = children(der, item) as [Tlv, ...Tlv[]];
    const flag = rest.find(({ tag }) => tag === 0x01);
    return {
      id: oidOf(der, id),
      critical: !!flag && contentOf(der, flag)[0] !== 0,
      value: octets(der, rest.at(-1) as Tlv),
    };
  });
}
