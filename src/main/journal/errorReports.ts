import { join } from 'node:path';
import type { journalMembers } from '../../bridge/journal';
import { isRecord } from '../../shared/json';
import { VERSION } from '../../shared/version';
import { jsonFile } from '../jsonFile';
import { askServer } from '../net/askServer';
import type { PageHandlers } from '../shell/serve';
import { anonymize } from './anonymize';
import type { ErrorLogEntry } from './errorLog';
import { journalOf, masked } from './journal';
import { lastLines } from './journalLine';
import { windowsText } from './startupLines';

export interface ErrorReport {
  at: string;
  version: string;
  os: string;
  level: string;
  source: string;
  message: string;
  detail: string;
  /** The end of the journal. */
  context: string;
  /** How often it came while the report was held. */
  count: number;
}

/** As the maker's services know the program. */
export const PRODUCT = 'quorvin-pdf';
const MOST_KINDS = 30;
const MOST_QUEUED = 50;
const BATCH = 20;
const SEND_AFTER_MS = 8000;
const SEND_STORED_AFTER_MS = 60_000;
const UPLOAD_LIMIT_MS = 15_000;

/** A page can send a text of any length. */
const safeText = (text = '', longest: number) =>
  anonymize(masked(text.slice(0, 2 * longest).replace(/.{2000,}/g, '…'))).slice(0, longest);

/** Sends errors, without anything of the user's, to the maker's service. Without its address there are no reports. */
export function createErrorReports(profile: string, address = '') {
  const service = URL.canParse(address) ? address : undefined;
  const setting = jsonFile(join(profile, 'rapports-erreurs-reglage.json'));
  const file = jsonFile(join(profile, 'rapports-erreurs.json'));
  const ofThisRun = new Map<string, ErrorReport>();
  const stored = file.read();
  let queue: ErrorReport[] = Array.isArray(stored) ? stored.slice(-MOST_QUEUED) : [];
  let timer: NodeJS.Timeout | undefined;
  let sending = false;

  function reportsEnabled() {
    const value = setting.read();
    return !(isRecord(value) && value.enabled === false);
  }

  function sendIn(ms: number) {
    clearTimeout(timer);
    timer = setTimeout(flushReports, ms).unref();
  }

  function store() {
    try {
      file.write(queue);
    } catch {
      // The reports are lost with this run.
    }
  }

  function queueReport({ level = 'ERREUR', ...entry }: ErrorLogEntry) {
    if (!service || !reportsEnabled()) return;
    const [source, message] = [safeText(entry.source, 80), safeText(entry.message, 1000)];
    const key = `${source}|${message.replace(/\d+/g, '#')}`;
    const known = ofThisRun.get(key);
    if (known) known.count++;
    if (known || ofThisRun.size >= MOST_KINDS) return;

    const report = {
      at: new Date().toISOString(),
      version: VERSION,
      os: windowsText(),
      level,
      source,
      message,
      detail: safeText(entry.detail, 6000),
      context: safeText(lastLines(journalOf().tail(40_000), 40), 40_000).slice(-8000),
      count: 1,
    };
    ofThisRun.set(key, report);
    queue = [...queue, report].slice(-MOST_QUEUED);
    // An error may be the last thing that this core does.
    store();
    sendIn(SEND_AFTER_MS);
  }

  /** A batch that the service refuses is not offered again. */
  const isDealtWith = (reports: ErrorReport[]) =>
    askServer(`${service}/api/v1/errors`, {
      method: 'POST',
      headers: { 'Content-Type': 'application/json', 'X-Product': PRODUCT, 'X-App-Version': VERSION },
      body: JSON.stringify({ product: PRODUCT, reports }),
      limitMs: UPLOAD_LIMIT_MS,
    }).then(
      ({ status }) => status < 500,
      () => false,
    );

  async function flushReports() {
    if (sending || !service) return;
    sending = true;
    if (!reportsEnabled()) queue = [];
    while (queue.length) {
      const batch = queue.slice(0, BATCH);
      if (!(await isDealtWith(batch))) break;
      queue = queue.filter(report => !batch.includes(report));
    }
    store();
    sending = false;
  }

  const handlers: PageHandlers<typeof journalMembers> = {
    errorReportsGet: () => (service ? reportsEnabled() : null),
    errorReportsSet(_caller, enabled) {
      setting.write({ enabled });
      if (enabled) return;
      queue = [];
      store();
    },
  };

  if (queue.length) sendIn(SEND_STORED_AFTER_MS);
  return { queueReport, flushReports, handlers };
}
