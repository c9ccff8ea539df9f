import { useEffect, useEffectEvent } from 'react';

interface FactsLoaderProps<Facts> {
  load(): Promise<Facts>;
  /** Null while they are being read, and when they can't be. */
  onFacts(facts: Facts | null): void;
}

/** Draws nothing: reads something once, for the dialog or view beside it. What comes after it has gone is dropped. */
export function FactsLoader<Facts>({ load, onFacts }: FactsLoaderProps<Facts>) {
  const read = useEffectEvent(load);
  const give = useEffectEvent(onFacts);
  useEffect(() => {
    let wanted = true;
    give(null);
    read().then(
      facts => wanted && give(facts),
      () => wanted && give(null),
    );
    return () => {
      wanted = false;
    };
  }, []);
  return null;
}
