import type { LookupAddress } from 'node:dns';
import { lookup } from 'node:dns/promises';
import { isThisComputer } from '../net/thisComputer';

export const isWeb = ({ protocol }: URL) => protocol === 'http:' || protocol === 'https:';

/**
 * Programs of this computer trust what calls them from here: a page from elsewhere, whose host is `start`, gets nothing of
 * them. Names that only lead here are left to the host finder.
 */
export function mayLoadFromWeb(other: string, start?: string) {
  const address = new URL(other);
  return isWeb(address) && (!isThisComputer(address.hostname) || (!!start && isThisComputer(start)));
}

/**
 * Finds the hosts that a page names, each once: whoever owns a name can't have it lead elsewhere after it was let through.
 * What leads to this computer is refused, unless the page itself comes from here.
 */
export function createHostFinder(start?: string, ask = (host: string) => lookup(host, { all: true })) {
  const found = new Map<string, Promise<LookupAddress[]>>();
  const find = (host: string) => {
    const name = host.replace(/^\[|\]$/g, '');
    const known = found.get(name) ?? ask(name);
    found.set(name, known);
    return known;
  };
  const isHere = ({ address }: LookupAddress) => isThisComputer(address);

  return async (host: string): Promise<LookupAddress[]> => {
    const places = await find(host);
    return !places.some(isHere) || (start && (await find(start)).every(isHere)) ? places : [];
  };
}
