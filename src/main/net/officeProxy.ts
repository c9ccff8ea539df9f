import { readFile } from 'node:fs/promises';
import { homedir } from 'node:os';
import { join } from 'node:path';
import { programOutput } from '../system/programOutput';
import { proxyFrom } from './proxySettings';

/**
 * Which proxy a browser of this user goes through: none, always the same, or what a script says for each address. A script
 * may also have it go to some by itself, often after it has looked where their names lead.
 */
export async function officeProxy(): Promise<'none' | 'fixed' | 'script'> {
  if (proxyFrom('http_proxy') || proxyFrom('https_proxy')) return 'fixed';
  if (process.platform === 'win32') return (await import('../system/windows/proxySettings')).readProxyKind();
  const { env } = process;
  if (env.auto_proxy) return 'script';
  if (env.all_proxy || env.SOCKS_SERVER) return 'fixed';
  const [gnome, kde] = await Promise.all([
    programOutput('gsettings', ['get', 'org.gnome.system.proxy', 'mode']).catch(() => ''),
    readFile(join(env.XDG_CONFIG_HOME || join(homedir(), '.config'), 'kioslaverc'), 'utf8').catch(() => ''),
  ]);
  if (gnome.includes('auto') || /^ProxyType=[23]/m.test(kde)) return 'script';
  return gnome.includes('manual') || /^ProxyType=[14]/m.test(kde) ? 'fixed' : 'none';
}
