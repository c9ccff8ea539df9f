/** The way out of an office, as other programs read it. Many settings say "proxy:8080" only. */
export function proxyFrom(setting: 'http_proxy' | 'https_proxy') {
  const address = readSetting(setting);
  return address && !address.includes('://') ? `http://${address}` : address;
}

/** Hosts that are reached without it, themselves and all below them; "*" stands for all. */
export const hostsWithoutProxy = () =>
  readSetting('no_proxy')
    .split(/[,\s]+/)
    .filter(Boolean)
    .map(host => host.replace(/^\*?\./, ''));

const readSetting = (name: string) => process.env[name] ?? process.env[name.toUpperCase()] ?? '';
