/*
 * Shows the window of traces while there are any, unless they were found in a copy that has a
 * report already; its code is loaded only when first shown.
 */
import { lazy } from 'react';
import { printCopies } from '../../state/printCopies';
import { redactionTraces } from '../../state/redaction/redactionTraces';
import { standardsUi } from '../../state/standards/standardsUi';
import { useSlice } from '../../window/hooks';

const TracesWindow = lazy(() => import('./TracesWindow'));

export function TracesHost() {
  const { traces, copy } = useSlice(redactionTraces);
  const [{ archived }, { standardReport }] = [useSlice(standardsUi), useSlice(printCopies)];
  // The report on such a copy has them, too.
  const isReported = copy && (archived || standardReport);
  return traces.length > 0 && !isReported && <TracesWindow traces={traces} copy={copy} />;
}
