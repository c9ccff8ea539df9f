import { useState } from 'react';
import { describeLoadError } from '../../../pdf/opening/describeLoadError';

/** Runs what may fail, and gives the sentence for a `Trouble` when the last one did. */
export function useAttempt() {
  const [trouble, setTrouble] = useState('');
  async function attempt(action: () => unknown) {
    setTrouble('');
    try {
      await action();
    } catch (error) {
      setTrouble(describeLoadError(error));
    }
  }
  return { trouble, attempt };
}
