import { useEffect, useLayoutEffect, useRef } from 'react';
import type { Off } from '../../../../shared/signal';
import { documentState } from '../../../state/document/document';
import { onAnswered } from '../../../state/forms/answerQuietly';
import { useAppWindow } from '../../../window/hooks';

/**
 * For a control that shows its answer by itself: React would have whoever fills in a form wait with each key. `show` takes
 * the present answer from the document.
 */
export function useShown(name: string, show: () => void) {
  const app = useAppWindow();
  const latest = useRef(show);
  useLayoutEffect(() => {
    latest.current = show;
    show();
  });
  useEffect(() => {
    let stopWaiting: Off | undefined;
    const stop = () => {
      stopWaiting?.();
      stopWaiting = undefined;
    };
    const stopListening = onAnswered(app, name, () => {
      latest.current();
      // An undo may bring back the very answer with which React has drawn the control last.
      stopWaiting ??= app.follow(
        () => app.get(documentState),
        () => {
          stop();
          latest.current();
        },
      );
    });
    return () => {
      stop();
      stopListening();
    };
  }, [app, name]);
}
