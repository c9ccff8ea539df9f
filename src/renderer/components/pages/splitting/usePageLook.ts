import { useEffect, useRef, useState } from 'react';
import { describeLoadError } from '../../../pdf/opening/describeLoadError';

const AT_REST = { busy: false, trouble: '' };

/** Looks through the pages for a dialog: for one thing at a time, and no longer once the dialog has gone. */
export function usePageLook() {
  const [state, setState] = useState(AT_REST);
  const ending = useRef<AbortController>(undefined);
  useEffect(() => () => ending.current?.abort(), []);

  return {
    /** `trouble` says why the last look failed. */
    ...state,
    async look<Found>(find: (signal: AbortSignal) => Promise<Found>, take: (found: Found) => void) {
      ending.current?.abort();
      const own = new AbortController();
      ending.current = own;
      setState({ busy: true, trouble: '' });
      let trouble = '';
      try {
        const found = await find(own.signal);
        if (!own.signal.aborted) take(found);
      } catch (error) {
        trouble = describeLoadError(error);
      }
      if (!own.signal.aborted) setState({ busy: false, trouble });
    },
    stop() {
      ending.current?.abort();
      setState(AT_REST);
    },
  };
}
