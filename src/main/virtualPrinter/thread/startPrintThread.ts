import { t } from '../../i18n';
import { type CallThread, createThread } from '../../threads/createThread';
import type { Speaking } from '../../threads/threadSide';
import type { PrintOperations, PrintThreadNeeds } from './operations';

/** Thousands of pages may take minutes. */
const HUNG_MS = 1_800_000;

export type CallPrintThread = CallThread<PrintOperations>;

export const createPrintThread = (core: PrintThreadNeeds): CallPrintThread =>
  createThread<PrintOperations & Speaking, PrintThreadNeeds>({
    file: new URL('./printThread.js', import.meta.url),
    core,
    brokenOff: () => t('La création du PDF a été interrompue : réessayez.'),
    patience: HUNG_MS,
  });
