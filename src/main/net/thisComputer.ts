import { BlockList, isIP, isIPv6 } from 'node:net';
import { hostname, networkInterfaces } from 'node:os';

/** Whether the host, as an address writes it, is this computer by its own name or number. Other names may lead here, too. */
export function isThisComputer(host: string): boolean {
  const name = host.replace(/^\[|\]$|\.$/g, '').toLowerCase();
  return isIP(name) ? isOwnNumber(name) : /^(?:.+\.)?localhost$/.test(name) || name === hostname().toLowerCase();
}

function isOwnNumber(number: string) {
  const own = new BlockList();
  const add = (address: string) => own.addAddress(address, familyOf(address));
  own.addSubnet('127.0.0.0', 8);
  for (const address of ['0.0.0.0', '::', '::1']) add(address);
  for (const faces of Object.values(networkInterfaces())) for (const { address } of faces ?? []) add(bare(address));
  return own.check(bare(number), familyOf(number));
}

const familyOf = (number: string) => (isIPv6(number) ? 'ipv6' : 'ipv4');
/** Without the card by which it is reached. */
const bare = (number: string) => number.replace(/%.*$/, '');
