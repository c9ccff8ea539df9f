import { t } from '../../../i18n';
import { handOver } from '../../workers/handOver';
import { startWorker } from '../../workers/startWorker';
import { workersFor } from '../../workers/workersFor';
import type { ComparedFile } from './pageComparer';

/** More workers would only wait for each other. */
const MOST_DRAWERS = 2;

const brokenOff = () => t('La comparaison s’est interrompue.');

export function startWriter() {
  const { call, end } = startWorker('comparisonReport', { brokenOff });
  return {
    call,
    /** The next part of the report, which the worker takes over. Whoever has the report written hears of a failure. */
    keep: (part: object) => void call('keep', handOver(part)).catch(() => {}),
    end,
  };
}

/** Starts workers that have both files open, and draw their pages. */
export function startComparers(files: readonly ComparedFile[], pages: number) {
  const comparers = Array.from({ length: workersFor(pages, MOST_DRAWERS) }, () =>
    startWorker('comparedPictures', { brokenOff }),
  );
  const opened = Promise.all(comparers.map(({ call }) => call('open', files)));
  return { comparers, opened, end: () => comparers.forEach(({ end }) => void end()) };
}
