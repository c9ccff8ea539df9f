import { lazy } from 'react';
import { redactionTraces } from '../../state/redaction/redactionTraces';
import { useSlice } from '../../window/hooks';

const TracesWindow = lazy(() => import('./TracesWindow'));

export function TracesHost() {
  const { traces } = useSlice(redactionTraces);
  return traces.length > 0 && <TracesWindow traces={traces} />;
}
