import { randomUUID } from 'node:crypto';
import { rm } from 'node:fs/promises';
import { join } from 'node:path';
import { officeProxy } from '../../../net/officeProxy';
import { hostsWithoutProxy, proxyFrom } from '../../../net/proxySettings';
import type { WebRules } from '../../shell';
import { drivenBrowser, NO_NAMES, UNSEEN } from '../browser/browserArguments';
import { startBrowser } from '../browser/browserProcess';
import type { Session } from '../protocol/protocol';
import type { Credentials } from '../protocol/protocolCommands';
import { openWebGate } from './webGate';

export const nothing: WebRules = { mayLoad: async () => false, findHost: async () => [] };

export type PrintBrowser = Awaited<ReturnType<typeof startPrintBrowser>>;

/**
 * A browser of its own for pages of others: they share nothing with the program's. Offline, every name leads nowhere, and
 * no request begins: with only one of the two some still got out.
 */
export async function startPrintBrowser(path: string, folder: string, offline: boolean) {
  const profile = join(folder, randomUUID());
  let rules = nothing;
  const proxy = offline ? undefined : await officeProxy();
  const gate = proxy === 'none' ? await openWebGate(host => rules.findHost(host)) : undefined;
  const tidyUp = async () => {
    gate?.close();
    await rm(profile, { recursive: true, force: true, maxRetries: 10 });
  };
  const browser = await startBrowser(path, { profile, givesWay: true }, [
    ...drivenBrowser(profile),
    UNSEEN,
    '--headless=new',
    '--disable-gpu',
    '--mute-audio',
    '--block-new-web-contents',
    ...SILENT,
    ...(offline ? [`--host-resolver-rules=${NO_NAMES}`] : (gate?.args ?? proxyArguments())),
  ]).catch(async failure => {
    await tidyUp();
    throw failure;
  });
  const { browser: line } = browser.connection;
  watchRequests(line, async address => {
    const answer = await rules.mayLoad(address);
    if (answer !== true) return answer;
    // Many scripts have the browser itself go to whatever leads to this computer.
    return proxy !== 'script' || !/^http/i.test(address) || mayBeReached(address, rules);
  });
  await line.send('Fetch.enable', { handleAuthRequests: true });

  return {
    line,
    /** Until the next call. */
    allow(next: WebRules) {
      rules = next;
    },
    async stop() {
      await browser.stop();
      await tidyUp();
    },
  };
}

/** A host that only the proxy knows may be. */
const mayBeReached = (address: string, { findHost }: WebRules) =>
  findHost(new URL(address).hostname).then(
    places => places.length > 0,
    () => true,
  );

/**
 * A proxy that isn't there: the browser itself would ask its maker for the time, for updates and for who has signed in.
 */
const NOBODY = 'http://127.0.0.1:1/';
const SILENT = [
  `--gaia-url=${NOBODY}`,
  `--component-updater=url-source=${NOBODY}`,
  '--disable-features=NetworkTimeServiceQuerying,OptimizationHints,OptimizationGuideModelDownloading',
];

/** What a page carries in itself. */
const OWN_CONTENT = /^(?:data|blob|about):/i;

function watchRequests(line: Session, mayLoad: WebRules['mayLoad']) {
  // A request may be gone before its answer comes.
  const ignore = () => {};
  line.on('Fetch.requestPaused', async ({ requestId, request: { url } }) => {
    const allowed = OWN_CONTENT.test(url) || (await mayLoad(url));
    const instead = typeof allowed === 'string' && { url: allowed };
    if (allowed) line.send('Fetch.continueRequest', { requestId, ...instead }).catch(ignore);
    else line.send('Fetch.failRequest', { requestId, errorReason: 'Aborted' }).catch(ignore);
  });
  const answered = new Set<string>();
  line.on('Fetch.authRequired', ({ requestId, authChallenge: { source, origin } }) => {
    // Asked again, the proxy has refused them.
    const credentials = source === 'Proxy' && !answered.has(requestId) && credentialsFor(origin);
    answered.add(requestId);
    const authChallengeResponse = credentials
      ? { response: 'ProvideCredentials' as const, ...credentials }
      : { response: 'CancelAuth' as const };
    line.send('Fetch.continueWithAuth', { requestId, authChallengeResponse }).catch(ignore);
  });
}

const proxies = () => {
  const http = proxyFrom('http_proxy');
  const https = proxyFrom('https_proxy') || http;
  return Object.entries({ http, https }).flatMap(([scheme, address]) =>
    URL.canParse(address) ? { scheme, proxy: new URL(address) } : [],
  );
};

/** Without settings of the environment, the browser goes by those of the system. */
function proxyArguments() {
  const servers = proxies().map(({ scheme, proxy }) => `${scheme}=${proxy.protocol}//${proxy.host}`);
  if (!servers.length) return [];
  const without = hostsWithoutProxy().flatMap(host => (host === '*' ? host : [host, `*.${host}`]));
  return [`--proxy-server=${servers.join(';')}`, `--proxy-bypass-list=${without.join(';')}`];
}

function credentialsFor(origin: string): Credentials | undefined {
  const found = proxies().find(({ proxy }) => proxy.username && proxy.origin === origin);
  if (!found) return undefined;
  const { username, password } = found.proxy;
  return { username: decodeURIComponent(username), password: decodeURIComponent(password) };
}
