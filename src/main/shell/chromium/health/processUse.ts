import { readFile } from 'node:fs/promises';
import { createQueue } from '../../../../shared/queue';
import type { ProcessUse } from '../../shell';
import type { BrowserPage } from '../pages/browserPage';
import { evaluate } from '../protocol/evaluate';
import type { TraceEvent } from '../protocol/protocolCommands';
import { unattended } from '../protocol/unattended';

/** In ms, after a page has loaded, and again while someone types or clicks in it: a trace would hold up his next key. */
const LOOK_UP_AFTER = 5000;
/** True for some seconds after each key and click. */
const IS_IN_USE = 'navigator.userActivation.isActive';

/** The browser makes one trace at a time. */
const inTurn = createQueue();

/** Tells what the process of a page uses, also while the page hangs. Null as long as the process is not known. */
export function processUseReader(page: BrowserPage) {
  let known: number | undefined;
  const lookUp = async () => {
    if ((await evaluate(page.session, { expression: IS_IN_USE })).value) lookUpLater();
    else known ??= await inTurn(() => findProcess(page));
  };
  // Ahead of any need: a page that hangs holds up the trace for ten seconds.
  const lookUpLater = () => void setTimeout(() => unattended(lookUp()), LOOK_UP_AFTER).unref();
  page.loaded.on(lookUpLater);
  page.gone.on(() => {
    known = undefined;
  });

  return async (): Promise<ProcessUse | null> => {
    if (!known) return null;
    const { processInfo } = await page.session.connection.browser.send('SystemInfo.getProcessInfo');
    const status = await readFile(`/proc/${known}/status`, 'utf8').catch(() => '');
    const resident = /^VmRSS:\s*(\d+) kB/m.exec(status)?.[1];
    if (!resident) return null;
    return { memoryBytes: Number(resident) * 1024, cpuSeconds: processInfo.find(({ id }) => id === known)?.cpuTime };
  };
}

/** Only the beginning of a trace tells which process shows which page. */
async function findProcess({ id, session }: BrowserPage) {
  const events: TraceEvent[] = [];
  const off = session.on('Tracing.dataCollected', ({ value }) => events.push(...value));
  const traceConfig = { includedCategories: ['disabled-by-default-devtools.timeline'] };
  const started = session.send('Tracing.start', { transferMode: 'ReportEvents', traceConfig });
  await Promise.all([started.then(() => session.tell('Tracing.end')), session.next('Tracing.tracingComplete')]);
  off();
  return events.flatMap(({ args }) => args.data?.frames ?? []).find(({ frame }) => frame === id)?.processId;
}
