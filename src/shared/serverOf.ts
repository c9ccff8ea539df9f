import { decoded } from './decoded';

const isDisk = (step = '') => /^(?:[a-z]:|volume\{[\w-]+\})$/i.test(step);

/**
 * The file server to which Windows turns for a path or a `file:` address, in lower case; nothing when the path is one of
 * this computer. Only to look whether a file is there tells the server who asks, so ask here before that.
 */
export function serverOf(location: string): string | undefined {
  const path = /^file:/i.test(location) ? pathOfAddress(location) : location;
  if (!/^[\\/]([\\/]|\?\?[\\/])/.test(path)) return undefined;
  const [first = '', ...rest] = path.split(/[\\/]+/).filter(Boolean);
  if (!['.', '?', '??'].includes(first)) return isDisk(first) ? undefined : first.toLowerCase();

  // What Windows calls a device: a disk, "UNC" for the network, and others that lead there too.
  const [device, server] = rest;
  const climbs = rest.includes('..');
  if (isDisk(device) && !climbs) return undefined;
  return (device?.toLowerCase() === 'unc' && !climbs && server ? server : rest.join('\\')).toLowerCase();
}

/** The path that a `file:` address stands for. Any other text only loses its escapes. */
export function pathOfAddress(address: string): string {
  const [, path] = /^file:(.*)/is.exec(decoded(address)) ?? [];
  if (path === undefined) return decoded(address);
  // Two slashes come before a server, which may be left out. What follows can be the path of one as well.
  const [, host = '', rest = ''] = /^[\\/]{2}([^\\/]*)(.*)/s.exec(path) ?? [undefined, undefined, path];
  if (isDisk(host)) return host + rest;
  if (host && host.toLowerCase() !== 'localhost') return `//${host}${rest}`;
  return rest.replace(/^[\\/]+(?=[a-z]:)/i, '');
}
