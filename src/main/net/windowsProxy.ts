/**
 * The proxy for an address, of what Windows has in its Internet options: one for all, or one for each protocol, as in
 * "http=proxy:80;https=proxy:443". Empty where none leads there.
 */
export function proxyAmong(servers: string, exceptions: string, address: string): string {
  const { protocol, hostname } = new URL(address);
  if (listed(exceptions).some(pattern => isExcepted(hostname, pattern))) return '';
  const entries = listed(servers).map(entry => entry.split('='));
  const own = entries.find(([name, server]) => server && `${name?.toLowerCase()}:` === protocol);
  const server = own?.[1] ?? entries.find(entry => entry.length === 1)?.[0] ?? '';
  return server && !server.includes('://') ? `http://${server}` : server;
}

const listed = (text: string) => text.split(/[;\s]+/).filter(Boolean);

function isExcepted(host: string, pattern: string) {
  if (pattern.toLowerCase() === '<local>') return !host.includes('.');
  const characters = pattern.replace(/^\w+:\/\//, '').replace(/[^\w*]/g, '\\$&');
  return new RegExp(`^${characters.replaceAll('*', '.*')}$`, 'i').test(host);
}
