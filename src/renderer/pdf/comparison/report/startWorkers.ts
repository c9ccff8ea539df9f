import { dictionary, locale, t } from '../../../i18n';
import { buffersIn } from '../../workers/buffersIn';
import { callWorker } from '../../workers/callWorker';
import { workersFor } from '../../workers/workersFor';
import { workerWithHelp } from '../../workers/workerWithHelp';
import type { ComparedFile, PageComparer } from './comparingWorker';
import type { ReportWriter, ToReportWorker } from './reportWorker';

/** Further ones would only wait for each other. */
const MOST_DRAWERS = 2;

const brokenOff = () => t('La comparaison s’est interrompue.');

export function startWriter() {
  const worker = new Worker(new URL('./reportWorker.ts', import.meta.url), { type: 'module' });
  const { call, send, end } = workerWithHelp<ReportWriter>(worker, () => {}, brokenOff);
  send({ type: 'speak', dictionary, locale } satisfies ToReportWorker);
  return {
    call,
    /** The next part of the report, which the worker takes over. */
    keep: (part: unknown) => send({ type: 'keep', part } satisfies ToReportWorker, [...buffersIn(part)]),
    end,
  };
}

/** Each has the files open, and draws pages of both. */
export function startComparers(files: readonly ComparedFile[], pages: number) {
  const comparers = Array.from({ length: workersFor(pages, MOST_DRAWERS) }, () => {
    const worker = new Worker(new URL('./comparingWorker.ts', import.meta.url), { type: 'module' });
    return callWorker<PageComparer>(worker, { brokenOff });
  });
  const opened = Promise.all(comparers.map(({ call }) => call('open', files)));
  return { comparers, opened, end: () => comparers.forEach(({ end }) => void end()) };
}
