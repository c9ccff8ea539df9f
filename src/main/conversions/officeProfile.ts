import { mkdir, mkdtemp, readFile, realpath, writeFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { escapeXml } from '../../shared/xml';

/** Nobody listens there. */
const NOWHERE = { host: '127.0.0.1', port: 9 };
const PROXY = `http://${NOWHERE.host}:${NOWHERE.port}`;

/** For what doesn't ask LibreOffice for the way to the network, such as its player of films. */
export const TO_NOWHERE = { http_proxy: PROXY, https_proxy: PROXY, all_proxy: PROXY, no_proxy: '' };

const SETTINGS: [path: string, values: Record<string, string | number | boolean>][] = [
  [
    'Office.Common/Security/Scripting',
    {
      BlockUntrustedRefererLinks: true,
      DisableActiveContent: true,
      DisableMacrosExecution: true,
      MacroSecurityLevel: 3,
    },
  ],
  [
    'Inet/Settings',
    {
      ooInetProxyType: 2,
      ooInetHTTPProxyName: NOWHERE.host,
      ooInetHTTPProxyPort: NOWHERE.port,
      ooInetHTTPSProxyName: NOWHERE.host,
      ooInetHTTPSProxyPort: NOWHERE.port,
      ooInetNoProxy: '',
    },
  ],
  // A version that it doesn't know yet first tries out the screen, which takes three times as long as a conversion.
  ['Setup/Product', { ooSetupLastVersion: '99.0' }],
];

const item = (path: string, name: string, value: unknown) =>
  `<item oor:path="/org.openoffice.${path}"><prop oor:name="${name}" oor:op="fuse"><value>${escapeXml(`${value}`)}</value></prop></item>`;

const REGISTRY = `<?xml version="1.0" encoding="UTF-8"?>
<oor:items xmlns:oor="http://openoffice.org/2001/registry" xmlns:xs="http://www.w3.org/2001/XMLSchema" xmlns:xsi="http://www.w3.org/2001/XMLSchema-instance">
${SETTINGS.flatMap(([path, values]) => Object.entries(values).map(([name, value]) => item(path, name, value))).join('\n')}
</oor:items>
`;

/**
 * A profile for one run: in a common one, runs at the same time fail. It runs no macros and reaches no network.
 */
export async function createOfficeProfile(folder: string, program: string): Promise<string> {
  const profile = await mkdtemp(join(folder, 'profil-'));
  const user = join(profile, 'user');
  await mkdir(join(user, 'extensions'), { recursive: true });
  await writeFile(join(user, 'registrymodifications.xcu'), REGISTRY);
  // Without it LibreOffice looks for new extensions, and starts a second time.
  const build = await buildOf(program);
  if (build) await writeFile(join(user, 'extensions', 'buildid'), build);
  return profile;
}

async function buildOf(program: string) {
  const folder = dirname(await realpath(program));
  for (const name of ['versionrc', 'version.ini']) {
    const text = await readFile(join(folder, name), 'utf8').catch(() => '');
    const [, build] = /^buildid=(.+)$/m.exec(text) ?? [];
    if (build) return build.trim();
  }
  return undefined;
}
