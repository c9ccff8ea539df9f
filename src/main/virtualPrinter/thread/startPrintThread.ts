import { t } from '../../i18n';
import type { ThreadFonts } from '../../systemFonts/threadFonts';
import { type CallThread, createThread } from '../../threads/createThread';
import type { Speaking } from '../../threads/threadSide';
import type { PrintOperations } from './operations';

/** Thousands of pages may take minutes. */
const HUNG_MS = 1_800_000;

export type CallPrintThread = CallThread<PrintOperations>;

const createPrintThread = (core: ThreadFonts): CallPrintThread =>
  createThread<PrintOperations & Speaking, ThreadFonts>({
    file: new URL('./printThread.js', import.meta.url),
    core,
    brokenOff: () => t('La création du PDF a été interrompue : réessayez.'),
    patience: HUNG_MS,
  });

/** One thread makes all PDFs, and counts the pages for their windows: it is at work already when the user has chosen. */
export function createPrintThreads(core: ThreadFonts) {
  const thread = createPrintThread(core);
  // No window waits for the PDF of thousands of pages that is just being made.
  const other = createPrintThread(core);
  let making = 0;
  const call: CallPrintThread = (name, ...values) => {
    making++;
    const work = thread(name, ...values);
    void Promise.allSettled([work]).then(() => making--);
    return work;
  };
  return { call, countPages: (pdf: Uint8Array) => (making ? other : thread)('countPages', pdf) };
}
