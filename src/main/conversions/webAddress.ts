import type { WebSource } from '../../core/creation/webPages';
import { t } from '../i18n';
import type { WebRules } from '../shell/shell';
import { inPageFolder } from './conversionFolders';
import { createHostFinder, isWeb, mayLoadFromWeb } from './hostFinder';
import { localStart } from './localPage';

/** Where a conversion begins, and what may be loaded from there. */
export interface WebStart extends WebRules {
  address: string;
  /** Files of the workstation that its pages have asked for in vain so far, by their ways from the first one. */
  leftOut?: ReadonlySet<string>;
  /** The same for a page that this one leads to; nothing when it may not be converted along. */
  follow(link: string): Promise<WebStart | undefined>;
}

/** What is loaded from the workstation is there until `use` ends. */
export async function fromWebSource<Result>(
  source: Exclude<WebSource, { kind: 'html' }>,
  use: (start: WebStart) => Promise<Result>,
): Promise<Result> {
  if (source.kind === 'url') return use(webStart(source.url));
  return inPageFolder(async copies => use(await localStart(source, copies)));
}

function webStart(url: string): WebStart {
  const address = URL.canParse(url) ? new URL(url) : undefined;
  if (!address || !isWeb(address)) throw new Error(t('Adresse web attendue (http:// ou https://)'));
  const { hostname } = address;
  const findHost = createHostFinder(hostname);
  const startOf = (address: string): WebStart => ({
    address,
    mayLoad: async other => mayLoadFromWeb(other, hostname),
    findHost,
    follow: async link => (mayLoadFromWeb(link, hostname) ? startOf(link) : undefined),
  });
  return startOf(address.href);
}
